/*
 * Saves a form's copy after comparing it with the state at its beginning and with what is stored
 * now. For both kinds of copy, a read function fetches the stored fields, reconciles them with the
 * user's and writes the result into both copies. A card type without an id skips this and is
 * created directly.
 */
import { reconcileFields } from '@/app/card-models/reconcileFields'
import { settingsToSave } from '@/app/common/panels/changesToSave'
import { services } from '@/app/registry'
import type { CardModel } from '@/services/records'
import type { Fields, ModelsCopy, ModelsHome } from './modelsHome'

const fieldsOf = (copy: ModelsCopy): Fields =>
  'fields' in copy ? copy.fields : (copy.model.attributes ?? [])

/**
 * Saves a card type, or the fields of all cards. A field that a list lacks is deleted with its values: those that others
 * have added since the form opened must be in it.
 */
export async function saveModels(
  home: ModelsHome,
  copy: ModelsCopy,
  begun: ModelsCopy,
  tried: readonly ModelsCopy[] = [],
): Promise<unknown> {
  const reconcile = (stored: Fields = []) =>
    reconcileFields({ original: fieldsOf(begun), edited: fieldsOf(copy), stored }, tried.flatMap(fieldsOf))
  if ('fields' in copy) {
    const original = begun as typeof copy
    const read = async () => {
      // If no list comes back, the fields from the beginning are used, so nothing counts as
      // changed by others.
      const fields = (await home.readFields()) ?? original.fields
      const known = reconcile(fields)
      // Both copies are changed in place because settingsToSave was given these same objects.
      original.fields = known.original
      copy.fields = known.edited
      return { fields }
    }
    return home.saveFields((await settingsToSave({ original, edited: copy, read })).fields)
  }
  const { cardModelActions, cardModelStore } = services
  const { id, ...settings } = copy.model
  if (!id) return home.create(settings)
  const [original, edited] = [(begun as typeof copy).model, copy.model]
  const read = async (): Promise<Partial<CardModel> & typeof settings> => {
    const stored = await cardModelStore.loader().get.load(id)
    const known = reconcile(stored.attributes)
    Object.assign(original, { attributes: known.original })
    Object.assign(edited, { attributes: known.edited })
    return stored
  }
  // The id follows the spread, so the update has it whatever settings are left to save.
  return cardModelActions.update({ ...(await settingsToSave({ original, edited, read }, ['name'])), id })
}
