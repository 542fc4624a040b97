import { AttributeGroup, type FieldRef } from '@/app/attributes/AttributeGroup'
import type { AttributeTypeDescriptor } from '@/app/attributes/descriptor'
import type { Attribute, Card, CardModel, FieldValue, Project } from '@/services/records'
import { Matchers, type Filters } from '@/store'
import { ModelAttributeGroup } from './ModelAttributeGroup'
import { ModelRecords } from './modelRecords'

type FieldFilters = Filters<Attribute> | null

/** What a card looks like by its type. */
export interface CardCompositeModel {
  model: CardModel | null
  card_color: string | null
  indicator: string | null
  attributes: ModelAttributeGroup
}

const matches = (field: Attribute, filters?: FieldFilters): boolean =>
  !filters || Matchers.matchObject(field, filters)

/** Which fields there are, and which of them a card has. */
export class ModelFields extends ModelRecords {
  /** The fields of a type in a workspace. Each tile asks for them, and any change of a type empties this. */
  private fieldsByType = new Map<string, Attribute[]>()

  override _afterChangeCallback(): void {
    this.fieldsByType.clear()
  }

  // Of types

  /** All fields of the cards of a type: those of the base models, of the types that it extends, and its own. */
  getExtendedModelAttributes(model: CardModel | null, project: Project | null): ModelAttributeGroup {
    return new ModelAttributeGroup(project, model, this.fieldsOf(model, project))
  }

  getModelsWithAttributes(filters: FieldFilters, project: Project | null): CardModel[] {
    const hasField = (model: CardModel) =>
      this.fieldsOf(model, project).some((field) => matches(field, filters))
    return this.query().filter(hasField).toArray()
  }

  /** The fields of every type of this store or view, or pairs of a field and its type. */
  getAttributesFromModels(filters?: FieldFilters, withModel?: false): AttributeGroup
  getAttributesFromModels(filters: FieldFilters | undefined, withModel: true): [Attribute, CardModel][]
  getAttributesFromModels(
    filters?: FieldFilters,
    withModel = false,
  ): AttributeGroup | [Attribute, CardModel][] {
    const pairs = this.query()
      .toArray()
      .flatMap((model) => model.attributes.map((field): [Attribute, CardModel] => [field, model]))
      .filter(([field]) => matches(field, filters))
    return withModel ? pairs : new AttributeGroup(pairs.map(([field]) => field))
  }

  /** Of those, the fields whose type can do something: `getSupportingAttributes('sortable')`. */
  getSupportingAttributes(
    flag: keyof AttributeTypeDescriptor,
    filters?: FieldFilters,
    withModel?: false,
  ): AttributeGroup
  getSupportingAttributes(
    flag: keyof AttributeTypeDescriptor,
    filters: FieldFilters | undefined,
    withModel: true,
  ): [Attribute, CardModel][]
  getSupportingAttributes(
    flag: keyof AttributeTypeDescriptor,
    filters?: FieldFilters,
    withModel = false,
  ): AttributeGroup | [Attribute, CardModel][] {
    const types = new Set(this.attributeTypes.filterSupporting(flag).map(({ name }) => name))
    const supports = (field: Attribute) => types.has(field.type) && matches(field, filters)
    return this.getAttributesFromModels(supports, withModel as true)
  }

  getGroupableAttributes(filters?: FieldFilters): AttributeGroup {
    return this.getSupportingAttributes('groupable', filters)
  }

  getSortableAttributes(filters?: FieldFilters): AttributeGroup {
    return this.getSupportingAttributes('sortable', filters)
  }

  getAggregatableAttributes(filters?: FieldFilters): AttributeGroup {
    return this.getSupportingAttributes('aggregates', filters)
  }

  getAttribute(fieldId: unknown): Attribute | undefined {
    for (const { attributes } of this.query()) {
      const field = attributes.find(({ id }) => id === fieldId)
      if (field) return field
    }
    return undefined
  }

  getAttributeOwner(field: Attribute): CardModel {
    return this.get(field.model_id)
  }

  // Of cards

  getCardAvailableAttributes(card: Card, filters?: FieldFilters): ModelAttributeGroup {
    const model = this.find(card.model_id)
    const project = this.projectStore.tryGetForCard(card, true)
    const fields = this.fieldsOf(model, project)
    return new ModelAttributeGroup(
      project,
      model,
      filters ? fields.filter((field) => matches(field, filters)) : fields,
    )
  }

  isAttributeAvailableForCard(card: Card, field: Attribute): boolean {
    return this.getCardAvailableAttributes(card).some(({ id }) => id === field.id)
  }

  /** The values that a card holds. */
  getCardAttributes(card: Card, filters?: FieldFilters, withModelAttr?: false): FieldValue[]
  getCardAttributes(
    card: Card,
    filters: FieldFilters | undefined,
    withModelAttr: true,
  ): [FieldValue, Attribute][]
  getCardAttributes(
    card: Card,
    filters?: FieldFilters,
    withModelAttr = false,
  ): FieldValue[] | [FieldValue, Attribute][] {
    return this.getCardAvailableAttributes(card, filters).getObjAttributes(card, withModelAttr as true)
  }

  getCardAttribute(card: Card, field: FieldRef): FieldValue | undefined {
    return this.getCardAvailableAttributes(card).getObjAttribute(card, field)
  }

  /** Cards without a type, or with one that isn't here, are of the workspace's base model. */
  getCardModel(card: Card): CardModel | null {
    const model = this.find(card.model_id)
    if (model) return model
    const project = this.projectStore.tryGetForCard(card, true)
    return project && this.getProjectModel(project)
  }

  getCardCompositeModel(card: Card, filters?: FieldFilters): CardCompositeModel {
    const model = this.getCardModel(card)
    return {
      model,
      card_color: this.getExtendedModelProp(model, 'card_color'),
      indicator: this.getExtendedModelProp(model, 'indicator'),
      attributes: this.getCardAvailableAttributes(card, filters),
    }
  }

  private fieldsOf(model: CardModel | null, project: Project | null): Attribute[] {
    const key = `${model?.id} ${project?.id} ${project?.use_org_attributes}`
    const known = this.fieldsByType.get(key)
    if (known) return known
    const models = [...this.getBaseModels(project), ...(model ? this.getModelChain(model) : [])]
    const fields = [...new Set(models)].flatMap(({ attributes }) => attributes)
    // Views don't hear of changes.
    if (!this.parent) this.fieldsByType.set(key, fields)
    return fields
  }
}
