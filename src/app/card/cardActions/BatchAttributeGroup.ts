/*
 * Turns an edit of a field into one batch request instead of a write to a single card. The
 * overrides that change a field ignore the card they are given, bring a value, if there is one,
 * into the server's form and meet in `send`, which adds the workspace and the `batchParams` held
 * since construction. Choices take another way, through the cards service.
 */
import { AttributeGroup } from '@/app/attributes/AttributeGroup'
import type { Failed } from '@/app/attributes/AttributeList'
import { loadChoices, type OnChoices } from '@/app/attributes/loadChoices'
import { services } from '@/app/registry'
import type { Attribute, FieldValue, Project } from '@/services/records'
import type { BatchOperation, BatchParams } from './cardBatches'

type Done<Result = void> = (result: Result) => void

/** Fields whose changes go to all cards of a batch. Which these are, the server knows. */
export class BatchAttributeGroup extends AttributeGroup {
  override readonly needsEditRight = true

  constructor(
    readonly project: Project,
    fields: Iterable<Attribute>,
    readonly batchParams: BatchParams,
  ) {
    super(fields)
  }

  override setObjAttribute(_card: object, field: Attribute, value: unknown, done?: Done, failed?: Failed) {
    this.send('set_attribute', field, this.formatValueToServer(field, value), done, failed)
  }

  override appendObjAttribute(
    _card: object,
    field: Attribute,
    item: unknown,
    done?: Done<FieldValue>,
    failed?: Failed,
  ) {
    // The cast fits `send`, which calls back without a value once the batch is done.
    const tell = done as Done | undefined
    this.send('append_attribute', field, this.formatValueItemToServer(field, item), tell, failed)
  }

  override popObjAttribute(_card: object, field: Attribute, item: unknown, done?: Done, failed?: Failed) {
    this.send('pop_attribute', field, this.formatValueItemToServer(field, item), done, failed)
  }

  override clearObjAttribute(_card: object, field: Attribute, done?: Done, failed?: Failed) {
    // For a field with the id 7, the parameters come down to an `attr_id` of 7.
    this.send('clear_attribute', field, undefined, done, failed)
  }

  /** Those that the main board of the workspace has. */
  override getAttributeChoices(_card: object, field: Attribute, done: OnChoices): void {
    const params = { card_id: this.project.top_level_card.id, attr_id: field.id }
    loadChoices(services.cardsService.list_attribute_choices.prepare(params).get, done)
  }

  private send(operation: BatchOperation, field: Attribute, value: unknown, done?: Done, failed?: Failed) {
    // JSON leaves out what is undefined.
    const params = { attr_id: field.id, value }
    // The wrapper drops whatever the batch passes on and copes with a missing `done`; `failed` is
    // handed over as it is.
    services.cardActions.batch(this.project, operation, params, this.batchParams, () => done?.(), failed)
  }
}
