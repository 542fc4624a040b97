import { settingsToSave } from '@/app/common/panels/changesToSave'
import { services } from '@/app/registry'
import type { CardModel } from '@/services/records'
import type { ModelsCopy, ModelsHome } from './modelsHome'

/**
 * Saves a card type, or the fields of all cards. A field that a list lacks is deleted with its values: those that others
 * have added since the form opened must be in it.
 */
export async function saveModels(home: ModelsHome, copy: ModelsCopy, begun: ModelsCopy): Promise<unknown> {
  if ('fields' in copy) {
    const original = begun as typeof copy
    const read = async () => ({ fields: (await home.readFields()) ?? original.fields })
    return home.saveFields((await settingsToSave({ original, edited: copy, read })).fields)
  }
  const { cardModelActions, cardModelStore } = services
  const { id, ...settings } = copy.model
  if (!id) return home.create(settings)
  const versions = { original: (begun as typeof copy).model, edited: copy.model }
  const read = (): Promise<Partial<CardModel> & typeof settings> => cardModelStore.loader().get.load(id)
  return cardModelActions.update({ ...(await settingsToSave({ ...versions, read }, ['name'])), id })
}
