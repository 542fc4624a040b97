/*
 * Describes two choice fields, one with a fixed list of items and one with choices from a remote
 * source, on top of a shared part, `picked`. A held value comes in several shapes, so what shows,
 * matches or sends it goes through choicesIn, which turns it into a list of value and label pairs.
 * Grouping a board loads the choices and creates one group for each.
 */
import { _ } from '@/app/common/translation'
import { fieldTerm } from '@/app/common/vql'
import { services } from '@/app/registry'
import type { AttributeTypeDescriptor } from '../descriptor'
import { firstOf, popBy } from '../values'
import type { Choice } from '../widgetOptions'
import { selectWidget } from './select'

const isMulti = ({ options }: { options?: Record<string, unknown> }): boolean => !!options?.multi

/** The choices that are held: a list, or in forms a single pick as it was picked. */
const choicesIn = (value: unknown): Choice[] => {
  // A value that is no array serves as its own label: 'red' becomes [['red', 'red']]. A single
  // pair such as [1, 'A'] is wrapped into [[1, 'A']], while [[1, 'A'], [2, 'B']] and the empty
  // array are lists already.
  if (!Array.isArray(value)) return [[value, String(value)]]
  return (Array.isArray(value[0]) || !value.length ? value : [value]) as Choice[]
}

const valueOf = (choice: unknown): unknown => choicesIn(choice)[0]?.[0]

const picked = {
  availableFor: ['card', 'form'],
  groupable: true,
  ...selectWidget,
  getReprWidgets: (_object, entry, { name }) =>
    choicesIn(entry?.value).map(([, label]) => ({ type: 'label', value: label, tooltip: name })),
  // The fallback to an empty array matters, as choicesIn would turn null into a choice labelled
  // 'null'. With it, an empty multiple field sends [] and an empty single one sends undefined.
  formatValueToServer: (value, field) =>
    isMulti(field) ? choicesIn(value ?? []).map(firstOf) : valueOf(value ?? []),
  formatValueItemToServer: valueOf,
  popValue: popBy(firstOf),
  isGroupByStoreAppendable: isMulti,
  fillCardGroupByStore(board, model, field, store) {
    const { attributeTypeSelectUtils, attributeTypesUtils, cardModelStore, cardStore, projectStore } =
      services
    // The choices are asked for in the name of a card. Without a board, any card that has one will do.
    const card =
      board ?? cardStore.query(({ attributes }) => attributes.some(({ id }) => id === field.id)).first()
    // Without a card there is nobody to ask for, so no group is created and the caller gets no
    // function to stop with.
    if (!card) return
    const fields = cardModelStore.getExtendedModelAttributes(model, projectStore.getForCard(card))
    let isOver = false
    attributeTypeSelectUtils.getChoices(fields, field, card, (choices) => {
      // The choices may arrive after the caller has stopped, and must not fill a store that is no
      // longer wanted.
      if (isOver) return
      store.transaction(() => {
        for (const [value, title] of choices) {
          attributeTypesUtils.createDynamicGroupForAttribute(store, board, model, field, {
            value,
            title,
            supportsAppend: isMulti(field),
            // A card may hold several choices, so it belongs to a group as soon as one of its
            // values is strictly equal to the group's; labels are not compared.
            valueMatcher: (wanted, held) => choicesIn(held).some(([value]) => value === wanted),
          })
        }
      })
    })
    return () => void (isOver = true)
  },
} satisfies Partial<AttributeTypeDescriptor>

export const attributeTypeChoice: AttributeTypeDescriptor<'choice'> = {
  name: 'choice',
  get title() {
    return _('Multiple choice')
  },
  get description() {
    return _('Choose a value from a list of items')
  },
  icon: 'list-ol',
  hidden: true,
  ...picked,
  filterable: true,
  batchable: true,
  copyable: true,
  canHaveDefaultValue: true,
  // The two flags exclude each other: the items of a field from an integration are used as values,
  // those of other fields as options.
  getWidgetOptions: (field) => ({
    valueIsAlwayArray: true,
    useOptions: !field.is_from_integration,
    useItemsAsValue: !!field.is_from_integration,
    multi: isMulti(field),
  }),
  getFilters: (_project, { name, options }, append) => [
    { label: _('No value'), action: () => append(fieldTerm(name, '=', 'empty')) },
    ...((options?.items ?? []) as string[]).map((text) => ({
      label: text,
      action: () => append(fieldTerm(name, '=', { text })),
    })),
  ],
}

export const attributeTypeRemoteChoice: AttributeTypeDescriptor<'remote_choice'> = {
  name: 'remote_choice',
  get title() {
    return _('Multiple choice from external data source')
  },
  get description() {
    return _('Select a value from a list of choices provided by a GET request to an URL')
  },
  icon: 'list-ol',
  category: 'remote',
  ...picked,
  getWidgetOptions: (field) => ({ valueIsAlwayArray: true, multi: isMulti(field) }),
}
