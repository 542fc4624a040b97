import type { ModelSettings } from '@/app/card-models/cardModelActions'
import type { Attribute, CardModel } from '@/services/records'

export type Fields = Partial<Attribute>[]

/** What the form works on: a card type, or the fields that all cards have. */
export type ModelsCopy = { model: ModelSettings & Partial<CardModel> } | { fields: Fields }

/** The workspace or organisation whose card types are edited. */
export interface ModelsHome {
  fieldsTitle: string
  readFields(): Promise<Fields | undefined>
  saveFields(fields: Fields): Promise<unknown>
  create(model: ModelSettings): Promise<CardModel>
}
