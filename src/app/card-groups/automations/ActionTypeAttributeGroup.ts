import { AttributeGroup } from '@/app/attributes/AttributeGroup'
import { loadChoices, type OnChoices } from '@/app/attributes/loadChoices'
import type { FieldOwner } from '@/app/attributes/descriptor'
import type { OnRefused } from '@/app/common/records/write'
import { services } from '@/app/registry'
import type { Attribute, Card, FieldValue } from '@/services/records'

/** Gets a value in the form that the server reads. The user has heard of a refusal when it is rejected. */
export type AutomationSetter = (field: Attribute, value: unknown) => Promise<void>

/** Fields whose editors set up an automation, and leave the object that they show alone. */
export class ActionTypeAttributeGroup extends AttributeGroup {
  override readonly needsEditRight = true

  constructor(
    fields: Iterable<Attribute>,
    private readonly parent: Pick<Card, 'id'>,
    private readonly setter: AutomationSetter,
  ) {
    super(fields)
  }

  override setObjAttribute(
    _object: FieldOwner,
    field: Attribute,
    value: unknown,
    done?: () => void,
    failed?: OnRefused,
  ): void {
    this.setter(field, this.formatValueToServer(field, value)).then(done, () => failed?.())
  }

  /** An automation adds one item to a list. */
  override appendObjAttribute(
    _object: FieldOwner,
    field: Attribute,
    item: unknown,
    done?: (entry: FieldValue) => void,
    failed?: OnRefused,
  ): void {
    const { id, name, type } = field
    this.setter(field, this.formatValueItemToServer(field, item)).then(
      () => done?.({ id, name, type, value: [item] }),
      () => failed?.(),
    )
  }

  override getAttributeChoices(_object: FieldOwner, field: Attribute, done: OnChoices): void {
    const params = { card_id: this.parent.id, attr_id: field.id }
    loadChoices(services.cardsService.list_attribute_choices.prepare(params).get, done)
  }
}
