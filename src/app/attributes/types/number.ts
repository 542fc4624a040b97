/*
 * Describes the number field: how it is typed, shown, sorted, filtered and summed up. The
 * functions in `widgetOptions` turn typed text into a value and a value back into text, while the
 * filters turn a submitted number into a query term. The sum is rounded to two decimals, so 0.1
 * and 0.2 give 0.3.
 */
import type { MenuItemSpec } from '@/app/common/menu'
import { readNumber } from '@/app/common/text/readNumber'
import { writeNumber } from '@/app/common/text/writeNumber'
import { _ } from '@/app/common/translation'
import { fieldTerm } from '@/app/common/vql'
import type { AttributeTypeDescriptor } from '../descriptor'
import { compareValues } from '../values'
import { inputWidget } from './input'

export const attributeTypeNumber: AttributeTypeDescriptor<'number'> = {
  name: 'number',
  get title() {
    return _('Number')
  },
  get description() {
    return _('Any number')
  },
  icon: 'pencil-square-o',
  important: true,
  sortable: true,
  filterable: true,
  batchable: true,
  copyable: true,
  canHaveDefaultValue: true,
  importKey: true,
  ...inputWidget,
  // A getter, so the placeholder is translated whenever the options are read and not once at
  // import.
  get widgetOptions() {
    return {
      inputType: 'number' as const,
      inputPlaceholder: _('Enter number'),
      // The number is handed on as text. Only null and undefined stop at the `?.`, so 0 still
      // becomes "0".
      readText: (text: string) => readNumber(text)?.toString(),
      writeText: writeNumber,
    }
  },
  getReprWidgets: (_object, entry, { name }) => [{ type: 'counter', value: entry?.value, tooltip: name }],
  compare: compareValues,
  getFilters(_project, { name }, append) {
    const comparisons = [
      [_('Equals'), '='],
      [_('Less than'), '<'],
      [_('Less than or equal'), '<='],
      [_('Greater than'), '>'],
      [_('Greater than or equal'), '>='],
    ] as const
    return [
      { label: _('No value'), action: () => append(fieldTerm(name, '=', 'empty')) },
      ...comparisons.map(([label, comparison]): MenuItemSpec => {
        // An empty input arrives as null and adds no term. The test is against null because 0 is a
        // number one may filter by.
        const submit = (number: number | null) => {
          if (number !== null) append(fieldTerm(name, comparison, number))
        }
        return {
          label,
          submenu: [
            {
              input: true,
              inputType: 'number',
              placeholder: _('Enter number'),
              resetOnSubmit: true,
              submit,
            },
          ],
        }
      }),
    ]
  },
  aggregates: {
    /** To the cent, although binary fractions are not. */
    sum: (values) =>
      Math.round((values.reduce<number>((sum, value) => sum + Number(value), 0) + Number.EPSILON) * 100) /
      100,
    // With no values at all this gives Infinity, and `max` gives -Infinity.
    min: (values) => Math.min(...(values as number[])),
    max: (values) => Math.max(...(values as number[])),
  },
}
