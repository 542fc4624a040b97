import type { Attribute, CardModel } from '@/services/records'

/** Some servers send the type that one extends along with it. */
type Extending = CardModel & { extends?: Extending | null }

/** The types that can be chosen beside one of them. */
export const modelsFilter = (models: readonly CardModel[], selected?: Partial<CardModel>): CardModel[] =>
  models.filter(({ id, name, base_model_type }) => name && id !== selected?.id && !base_model_type)

const withAncestors = (model?: Extending | null): Attribute[] =>
  model ? [...withAncestors(model.extends), ...model.attributes] : []

/** The most distant ancestor's first. */
export const inheritedFields = (
  { extends_id }: Partial<CardModel>,
  models: readonly CardModel[],
): Attribute[] => (extends_id ? withAncestors(models.find(({ id }) => id === Number(extends_id))) : [])
