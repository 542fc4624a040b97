import { changesToSave } from '@/app/common/panels/changesToSave'
import { services } from '@/app/registry'
import type { CardGroupType, Project } from '@/services/records'
import { settingsOf } from '../cardGroupTypeActions'
import { suggestNames } from './suggestNames'

/** Saves what a form has changed of a group type; of a workspace, or else of an organisation. */
export async function saveGroupType(
  copy: CardGroupType,
  begun: CardGroupType,
  project?: Pick<Project, 'id'>,
): Promise<CardGroupType> {
  const { cardGroupTypeActions, cardGroupTypeStore } = services
  const [original, edited] = [begun, copy].map(settingsOf)
  const read = async () => {
    const stored = settingsOf(await cardGroupTypeStore.loader().get.load(project, copy.id))
    // What the form has made of a new name, where there was none, gives way to what somebody has typed.
    const guesses = suggestNames(edited.name ?? '', {
      singular_name: !original.singular_name,
      plural_name: !original.plural_name,
    })
    for (const name of ['singular_name', 'plural_name'] as const)
      if (edited[name] === guesses[name] && stored[name] !== original[name]) edited[name] = original[name]
    return stored
  }
  return cardGroupTypeActions.update(copy, await changesToSave({ original, edited, read }, ['description']))
}
