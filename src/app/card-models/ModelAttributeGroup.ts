/*
 * Hands changes of a card's fields and values to the services, for the workspace and card type
 * given at construction. Changes to the fields themselves go to `cardModelActions`, changes to a
 * card's value go to `cardActions`. Values and items are put into the server's form by the base
 * class before they are sent; files go as they are. Success passes through `telling`, so that
 * listeners hear of the card before the caller's `done` runs, while `failed` is passed on as it
 * came.
 */
import { AttributeGroup, type FieldPosition } from '@/app/attributes/AttributeGroup'
import type { Done, Failed } from '@/app/attributes/AttributeList'
import { loadChoices, type OnChoices } from '@/app/attributes/loadChoices'
import type { FieldEditing } from '@/app/attributes/descriptor'
import { need } from '@/app/common/lazy'
import { alerted } from '@/app/common/records/write'
import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Attribute, Card, CardModel, FieldValue, Project } from '@/services/records'

/**
 * The editor is loaded on first need, so a failed load rejects here before anything opens.
 */
async function openEditor(element: HTMLElement, screen: Screen, editing: FieldEditing): Promise<void> {
  const { attributeEditor } = await need('cards')
  attributeEditor.open(element, screen, editing)
}

/** The fields of the cards of one type in one workspace. Changes of values and fields go to the server. */
export class ModelAttributeGroup extends AttributeGroup {
  override readonly needsEditRight = true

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
  ): Promise<Attribute | undefined> {
    // Without its workspace a card has no place for new fields.
    if (!this.project) return Promise.resolve(undefined)
    // The field is built locally first, from its type and container; the record that callers get
    // is the one that `createAttribute` resolves to.
    const field = this._createAttributeObject(typeKey, container)
    return services.cardModelActions.createAttribute(this.project, this.model, field, position)
  }

  override update(field: Attribute): Promise<void> {
    return services.cardModelActions.updateAttribute(this.project, this.model, field)
  }

  /** Gives a field to the workspace or to another card type. */
  changeOwner(field: Attribute, owner: Project | CardModel): Promise<void> {
    // A field of a base model belongs to no card type, so the type of this group must not be named
    // as its present owner.
    const model = field.model_is_base ? null : this.model
    return services.cardModelActions.changeOwner(this.project, model, owner, field)
  }

  override getPosition(field: Attribute): FieldPosition {
    // Positions are kept by workspace id, as text. A field without an entry for this workspace
    // falls back to its own container with no place in it: a field in container 'a' gives ['a',
    // null, null]. Without a workspace the key is 'undefined', which leads to the same fallback.
    return field.positions?.[String(this.project?.id)] ?? [field.container ?? null, null, null]
  }

  override move(field: Attribute, container: string | null, position: number): Promise<Attribute> {
    // Places exist per workspace, so without one the field comes back unchanged and nothing is
    // sent.
    if (!this.project) return Promise.resolve(field)
    return services.cardModelActions.moveAttribute(this.project, this.model, field, container, position)
  }

  override remove(field: Attribute): Promise<void> {
    return services.cardModelActions.removeAttribute(this.project, this.model, field)
  }

  override refresh(card: Card): Promise<unknown> {
    return alerted(services.cardWriter.refresh(card))
  }

  override getAttributeChoices(card: Card, field: Attribute, done: OnChoices): void {
    const params = { card_id: card.id, attr_id: field.id }
    loadChoices(services.cardsService.list_attribute_choices.prepare(params).get, done)
  }

  override fetchAsyncValue(card: Card, field: Attribute, done?: Done<unknown>): void {
    const params = { card_id: card.id, attr_id: field.id }
    // A failed request answers null through the same `done`, so a caller waiting for the value is
    // not left hanging, but cannot tell a failure from an empty value.
    services.cardsService.get_attribute_value.prepare(params).get(done, () => done?.(null))
  }

  override setObjAttribute(card: Card, field: Attribute, value: unknown, done?: Done, failed?: Failed): void {
    const sent = this.formatValueToServer(field, value)
    services.cardActions.setAttribute(card, field.id, sent, this.telling(card, done), failed)
  }

  override appendObjAttribute(
    card: Card,
    field: Attribute,
    item: unknown,
    done?: Done<FieldValue>,
    failed?: Failed,
  ): void {
    // One item is formatted here, not a whole value as in `setObjAttribute`; `popObjAttribute`
    // does the same, so an item is added and taken away in the same form.
    const sent = this.formatValueItemToServer(field, item)
    services.cardActions.appendAttribute(card, field.id, sent, this.telling(card, done), failed)
  }

  override appendFilesObjAttribute(
    card: Card,
    field: Attribute,
    files: readonly File[],
    done?: Done<FieldValue>,
    progress?: Done<number>,
    failed?: Failed,
  ): void {
    services.cardActions.appendFilesAttribute(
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
    services.cardActions.popAttribute(card, field.id, sent, this.telling(card, done), failed)
  }

  override clearObjAttribute(card: Card, field: Attribute, done?: Done, failed?: Failed): void {
    services.cardActions.clearAttribute(card, field.id, this.telling(card, done), failed)
  }

  override openEditor(card: Card, field: Attribute, element: HTMLElement, screen: Screen): void {
    const editing = { project: this.project, attributeGroup: this, attribute: field, obj: card }
    // Inside the method the bare name means the function at the top, not this method. Its promise
    // is dropped, so callers cannot wait for the editor to open.
    void openEditor(element, screen, editing)
  }

  /** Listeners hear of a saved value before the one who changed it. */
  private telling<Result>(card: Card, done?: Done<Result>): Done<Result> {
    // The card is emitted even when the caller gave no `done`. Since this wraps the success
    // callback alone, a failed write emits nothing.
    return (result) => {
      this._emit(card)
      done?.(result)
    }
  }
}
