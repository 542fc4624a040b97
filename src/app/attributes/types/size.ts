/*
 * Describes the field that holds one of a fixed list of sizes. The order of `sizes` sets the order
 * of the choices, the filters, the groups and the sorting. A value may be a bare size or an array
 * that starts with one, so `sizeOf` unwraps it before it is shown, ranked or sent to the server.
 */
import { _ } from '@/app/common/translation'
import { fieldTerm } from '@/app/common/vql'
import { services } from '@/app/registry'
import { sizes } from '@/services/records'
import type { AttributeTypeDescriptor } from '../descriptor'
import { cmp } from '../values'
import { selectWidget } from './select'

type Size = (typeof sizes)[number]

/**
 * `satisfies` makes the compiler ask for a colour for each size, so a new size cannot be added
 * without one.
 */
const colors = { S: '#B1E696', M: '#92dc6d', L: '#74d244', XL: '#5bb72c' } satisfies Record<Size, string>
const colorOf = (size: string): string | undefined => colors[size as Size]
/**
 * A missing or unknown size ranks as -1, below all the real ones. `sizeOf` is declared further
 * down, which works because nothing calls this while the module loads.
 */
const rankOf = (value: unknown): number => sizes.indexOf(sizeOf(value) as Size)

/** "M", or a choice that was just picked. */
const sizeOf = (value: unknown): string => (Array.isArray(value) ? value[0] : value) as string

/**
 * The type is widened by `getColor`, so callers can get a size's colour without an entry.
 */
export const attributeTypeSize: AttributeTypeDescriptor<'size'> & {
  getColor(size: string): string | undefined
} = {
  name: 'size',
  get title() {
    return _('Size')
  },
  get description() {
    return _('Choose between: S, M, L, XL')
  },
  icon: 'tachometer',
  groupable: true,
  sortable: true,
  filterable: true,
  batchable: true,
  copyable: true,
  ...selectWidget,
  editorOptions: { async: true },
  widgetOptions: { useItemsAsValue: true, items: sizes.map((size) => [size, size, colors[size]]) },
  getColor: colorOf,
  getReprWidgets(_object, entry, { name }) {
    const value = sizeOf(entry?.value)
    return [{ type: 'label', value, bgcolor: colorOf(value), color: '#ffffff', tooltip: name }]
  },
  formatValueItemToServer: sizeOf,
  compare: (_a, a, _b, b) => cmp(rankOf(a?.value), rankOf(b?.value)),
  getFilters: (_project, { name }, append) => [
    { label: _('Not set'), action: () => append(fieldTerm(name, '=', 'empty')) },
    ...sizes.map((size) => ({
      label: size,
      action: () => append(fieldTerm(name, '=', { words: size })),
    })),
  ],
  // The sizes are fixed, so the groups are made once and there is nothing to watch or to return.
  fillCardGroupByStore(board, model, field, store) {
    const { attributeTypesUtils } = services
    for (const value of sizes) {
      attributeTypesUtils.createDynamicGroupForAttribute(store, board, model, field, { value })
    }
  },
}
