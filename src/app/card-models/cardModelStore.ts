import type { Attribute, CardModel, ContainerLayout } from '@/services/records'
import { ModelFields } from './modelFields'

/** The home of all card types, with what the answers of the server change in them. */
export class CardModelStore extends ModelFields {
  /** Fields that the type has already take the new values. */
  addAttributes(model: CardModel, fields: readonly Attribute[]): [added: Attribute[], merged: Attribute[]] {
    const added: Attribute[] = []
    const merged: Attribute[] = []
    for (const field of fields) {
      const held = model.attributes.find(({ id }) => id === field.id)
      if (held) merged.push(Object.assign(held, field))
      else added.push(field)
    }
    this.update(model, { attributes: [...model.attributes, ...added] })
    return [added, merged]
  }

  updateAttribute(model: CardModel, field: Partial<Attribute>): void {
    const held = model.attributes.find(({ id }) => id === field.id)
    if (held) Object.assign(held, field)
    this.update(model)
  }

  /** Wherever the fields are held. */
  updateAttributes(fields: readonly Partial<Attribute>[]): void {
    this.transaction(() => {
      for (const field of fields) {
        const owners = this.root.query(({ attributes }) => attributes.some(({ id }) => id === field.id))
        for (const model of owners) this.updateAttribute(model, field)
      }
    })
  }

  removeAttribute(model: CardModel, field: Pick<Attribute, 'id'>): void {
    this.update(model, { attributes: (fields) => fields.filter(({ id }) => id !== field.id) })
  }

  /** Their integration is gone; the fields stay as the type's own. */
  removeAttributesFromIntegration(model: CardModel): void {
    for (const field of model.attributes) field.is_from_integration = undefined
    this.update(model)
  }

  updateAttrContainers(model: CardModel, containers: CardModel['attribute_containers']): void {
    this.update(model, { attribute_containers: containers })
    if (model.base_model_type !== 'project') return
    const project = this.projectStore.tryGet(model.base_model_id)
    if (project) this.projectStore.update(project, { attribute_containers: containers as ContainerLayout })
  }
}
