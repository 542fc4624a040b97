import { changesToSave } from '@/app/common/panels/changesToSave'
import { services } from '@/app/registry'
import type { CardGroupType } from '@/services/records'
import { settingsOf } from '../cardGroupTypeActions'

/** Saves what a form has changed of a group type. */
export async function saveGroupType(copy: CardGroupType, begun: CardGroupType): Promise<CardGroupType> {
  const { cardGroupTypeActions, cardGroupTypeStore } = services
  const types = [begun, copy, cardGroupTypeStore.tryGet(copy.id) ?? begun]
  const [original, edited, stored] = types.map(settingsOf)
  return cardGroupTypeActions.update(copy, await changesToSave({ original, edited, stored }, ['description']))
}
