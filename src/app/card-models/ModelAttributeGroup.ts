import { AttributeGroup, type FieldPosition } from '@/app/attributes/AttributeGroup'
import { services } from '@/app/registry'
import type { Attribute, Card, CardModel, FieldValue, Project } from '@/services/records'

type Done<Result = void> = (result: Result) => void
type Failed = (reason: unknown) => void

/** The services that write cards and card types. */
interface Writers {
  cardActions: {
    setAttribute(card: Card, field: number, value: unknown, done: Done, failed?: Failed): void
    appendAttribute(card: Card, field: number, item: unknown, done: Done<FieldValue>, failed?: Failed): void
    appendFilesAttribute(
      card: Card,
      field: number,
      files: readonly unknown[],
      done: Done<FieldValue>,
      progress?: Done<number>,
      failed?: Failed,
    ): void
    popAttribute(card: Card, field: number, item: unknown, done: Done, failed?: Failed): void
    clearAttribute(card: Card, field: number, done: Done, failed?: Failed): void
  }
  cardModelActions: {
    createAttribute(
      project: Project | null,
      model: CardModel | null,
      field: Omit<Attribute, 'id'>,
      position?: number | null,
      done?: Done<Attribute>,
    ): void
    updateAttribute(project: Project | null, model: CardModel | null, field: Attribute, done?: Done): void
    moveAttribute(
      project: Project | null,
      model: CardModel | null,
      field: Attribute,
      container: string | null,
      position: number,
      done?: Done<Attribute>,
    ): void
    removeAttribute(project: Project | null, model: CardModel | null, field: Attribute, done?: Done): void
    changeOwner(
      project: Project | null,
      model: CardModel | null,
      owner: Project | CardModel,
      field: Attribute,
      done?: Done,
    ): void
  }
  attributeEditor: {
    open(
      element: Element,
      screen: unknown,
      project: Project | null,
      fields: AttributeGroup,
      field: Attribute,
      card: Card,
    ): void
  }
}

const writers = services as unknown as Writers

/** The fields of the cards of one type in one workspace. Changes of values and fields go to the server. */
export class ModelAttributeGroup extends AttributeGroup {
  constructor(
    readonly project: Project | null,
    readonly model: CardModel | null,
    fields: Iterable<Attribute>,
  ) {
    super(fields)
  }

  override create(
    _card: Card | null,
    typeKey: string,
    container?: string | null,
    position?: number | null,
    done?: Done<Attribute>,
  ): void {
    const field = this._createAttributeObject(typeKey, container)
    writers.cardModelActions.createAttribute(this.project, this.model, field, position, done)
  }

  override update(field: Attribute, done?: Done): void {
    writers.cardModelActions.updateAttribute(this.project, this.model, field, done)
  }

  /** Gives a field to the workspace or to another card type. */
  changeOwner(field: Attribute, owner: Project | CardModel, done?: Done): void {
    const model = field.model_is_base ? null : this.model
    writers.cardModelActions.changeOwner(this.project, model, owner, field, done)
  }

  override getPosition(field: Attribute): FieldPosition {
    return field.positions?.[String(this.project?.id)] ?? [field.container ?? null, null, null]
  }

  override move(field: Attribute, container: string | null, position: number, done?: Done<Attribute>) {
    writers.cardModelActions.moveAttribute(this.project, this.model, field, container, position, done)
    return field
  }

  override remove(field: Attribute, done?: Done): void {
    writers.cardModelActions.removeAttribute(this.project, this.model, field, done)
  }

  override getAttributeChoices(card: Card, field: Attribute, done: Done<unknown[]>): void {
    const params = { card_id: card.id, attr_id: field.id }
    services.cardsService.list_attribute_choices.prepare(params).get<unknown[]>(done, () => done([]))
  }

  override fetchAsyncValue(card: Card, field: Attribute, done?: Done<unknown>): void {
    const params = { card_id: card.id, attr_id: field.id }
    services.cardsService.get_attribute_value.prepare(params).get(done, () => done?.(null))
  }

  override setObjAttribute(card: Card, field: Attribute, value: unknown, done?: Done, failed?: Failed): void {
    const sent = this.formatValueToServer(field, value)
    writers.cardActions.setAttribute(card, field.id, sent, this.telling(card, done), failed)
  }

  override appendObjAttribute(
    card: Card,
    field: Attribute,
    item: unknown,
    done?: Done<FieldValue>,
    failed?: Failed,
  ): void {
    const sent = this.formatValueItemToServer(field, item)
    writers.cardActions.appendAttribute(card, field.id, sent, this.telling(card, done), failed)
  }

  override appendFilesObjAttribute(
    card: Card,
    field: Attribute,
    files: readonly unknown[],
    done?: Done<FieldValue>,
    progress?: Done<number>,
    failed?: Failed,
  ): void {
    writers.cardActions.appendFilesAttribute(
      card,
      field.id,
      files,
      this.telling(card, done),
      progress,
      failed,
    )
  }

  override popObjAttribute(card: Card, field: Attribute, item: unknown, done?: Done, failed?: Failed): void {
    const sent = this.formatValueItemToServer(field, item)
    writers.cardActions.popAttribute(card, field.id, sent, this.telling(card, done), failed)
  }

  override clearObjAttribute(card: Card, field: Attribute, done?: Done, failed?: Failed): void {
    writers.cardActions.clearAttribute(card, field.id, this.telling(card, done), failed)
  }

  override openEditor(card: Card, field: Attribute, element: Element, screen: unknown): void {
    writers.attributeEditor.open(element, screen, this.project, this, field, card)
  }

  /** Listeners hear of a saved value before the one who changed it. */
  private telling<Result>(card: Card, done?: Done<Result>): Done<Result> {
    return (result) => {
      this._emit(card)
      done?.(result)
    }
  }
}
