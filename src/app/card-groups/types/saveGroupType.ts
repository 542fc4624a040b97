import { changesToSave } from '@/app/common/panels/changesToSave'
import { services } from '@/app/registry'
import type { CardGroupType, Project } from '@/services/records'
import { settingsOf } from '../cardGroupTypeActions'

/** Saves what a form has changed of a group type; of a workspace, or else of an organisation. */
export async function saveGroupType(
  copy: CardGroupType,
  begun: CardGroupType,
  project?: Pick<Project, 'id'>,
): Promise<CardGroupType> {
  const { cardGroupTypeActions, cardGroupTypeStore } = services
  const [original, edited] = [begun, copy].map(settingsOf)
  const read = () => cardGroupTypeStore.loader().get.load(project, copy.id).then(settingsOf)
  return cardGroupTypeActions.update(copy, await changesToSave({ original, edited, read }, ['description']))
}
