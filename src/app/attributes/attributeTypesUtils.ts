/*
 * Offers helpers for field values as one service. Comparing, testing for emptiness and sorting are
 * handed on from their modules, while groups by value and the warning before a deletion are made
 * here. A dynamic group ties its card store, its write handlers and its matching test to one field
 * and value.
 */
import { holdsValue } from '@/app/card/store/cardScopes'
import { _, _trust } from '@/app/common/translation'
import { Injectable, type Services } from '@/app/registry'
import type { Attribute, Card, CardModel, FieldValue } from '@/services/records'
import { sortAttributes, sortAttributesAcrossContainers } from './sortAttributes'
import { cmp, isEmptyValue } from './values'

declare module '@/app/registry' {
  interface Services {
    attributeTypesUtils: AttributeTypesUtils
  }
}

interface ValueGroup {
  value: unknown
  title?: string
  /** Cards can be in several of these groups. */
  supportsAppend?: boolean
  /** The group also takes the cards that hold no value. */
  matchUngrouped?: boolean
  /**
   * Takes the group's value first and the card's held value second.
   */
  valueMatcher?: (value: unknown, held: unknown) => boolean
}

export class AttributeTypesUtils extends Injectable(
  'cardActions',
  'cardModelStore',
  'cardStore',
  'swalService',
) {
  readonly cmp = cmp
  readonly isEmptyValue = isEmptyValue
  readonly sortAttributes = sortAttributes
  readonly sortAttributesAcrossContainers = sortAttributesAcrossContainers

  /** A group of the cards that hold a value. Cards take it when they enter, and lose it, but no other, when they leave. */
  createDynamicGroupForAttribute(
    store: Services['cardGroupStore'],
    board: Card | null,
    model: CardModel,
    field: Attribute,
    { value, title, supportsAppend = false, matchUngrouped = false, valueMatcher }: ValueGroup,
  ) {
    return store.createDynamicGroup(board, {
      title: title ?? String(value),
      getCardStore: (withArchived, includeAllDescendants) =>
        this.cardStore.scopedByAttributeValue(
          board,
          field.id,
          value,
          withArchived ? undefined : false,
          matchUngrouped,
          includeAllDescendants,
          valueMatcher,
        ),
      handleCardEnter: (card, append, done, failed) => {
        const { cardActions } = this
        // Appends only if the caller asks for it and the group supports it; otherwise the value is
        // set. The wrapper keeps arguments of `appendAttribute` from reaching `done`.
        const write = () =>
          append && supportsAppend
            ? cardActions.appendAttribute(card, field.id, value, () => done?.(), failed)
            : cardActions.setAttribute(card, field.id, value, done, failed)
        // A card that lacks the field is switched to `model` first, and the write is the callback
        // of that switch. Writing right away would address a field that the card doesn't have.
        if (this.cardModelStore.isAttributeAvailableForCard(card, field)) write()
        else cardActions.switchModel(card, model, write, failed)
      },
      // Depends on `supportsAppend` alone, not on how the card entered: one that was set rather
      // than appended is popped too.
      handleCardLeave: (card, done, failed) =>
        supportsAppend
          ? this.cardActions.popAttribute(card, field.id, value, done, failed)
          : this.cardActions.clearAttribute(card, field.id, done, failed),
      attribute_id: field.id,
      attribute_value: value,
      holds: (entry: FieldValue) =>
        valueMatcher ? valueMatcher(value, entry.value) : holdsValue(entry, value),
      match_ungrouped: matchUngrouped,
    })
  }

  confirmAttrDeletion(callback: () => unknown): void {
    // The text contains markup, so it is a fixed string without the field's name.
    const warning = _trust(
      'Be careful, this field will be <strong>removed from all the cards</strong> that have it. <strong>ALL ASSOCIATED DATA will be LOST.</strong>',
    )
    // The result is dropped, so callers continue in `callback` and not after this method returns.
    void this.swalService.confirmDelete(_('Are you sure?'), warning, callback)
  }
}
