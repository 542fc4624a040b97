/*
 * Describes a field whose value is computed from a formula. The value is shown through formatValue
 * in the widget and through getReprWidgets in lists, and both ask dateOf whether it is to be read
 * as a date. Sorting and filters come from shared helpers.
 */
import { parseDate } from '@/app/common/dates/dateValue'
import { written } from '@/app/common/text/writeNumber'
import { _, translation } from '@/app/common/translation'
import type { Attribute } from '@/services/records'
import { defaultAttributeFilters } from '../../defaultAttributeFilters'
import type { AttributeTypeDescriptor } from '../../descriptor'
import { compareValues } from '../../values'
import type { ShownValue } from '../../widgetOptions'
import { formatDays } from '../date'
import { inputWidget } from '../input'

/**
 * The value is a date only if the field's type_hint says so; a text that merely looks like one
 * stays text.
 */
const dateOf = (value: unknown, { options }: Attribute) =>
  options?.type_hint === 'date' ? parseDate(value as string) : undefined

function formatValue(value: unknown, field: Attribute): ShownValue {
  const { computing, parse_error } = field.options ?? {}
  // The order decides what is seen: a running computation hides a parse error, and either hides
  // the stored value.
  if (computing) return { loading: true }
  if (parse_error) return { error: parse_error as string }
  const result = value as string | number | null
  const text = String(result ?? '')
  // A failed computation arrives as a text in place of the result, so it is caught before the
  // value is parsed as a date.
  if (text.startsWith('[ERROR')) return { error: text }
  const date = dateOf(value, field)?.locale(translation.locale)
  // A T in the text means that it has a time of day, which is then shown too. In English
  // '2024-05-02' becomes 'May 2, 2024'.
  return { label: date ? date.format(text.includes('T') ? 'lll' : 'LL') : text }
}

/** The server computes the value; what can be edited is the formula, which belongs to the field. */
export const attributeTypeFormula: AttributeTypeDescriptor<'formula'> = {
  name: 'formula',
  get title() {
    return _('Formula')
  },
  get description() {
    return _('Compute a value based on a formula')
  },
  icon: 'superscript',
  availableFor: ['card'],
  filterable: true,
  sortable: true,
  notConvertible: true,
  importKey: true,
  ...inputWidget,
  editorDirective: () => import('./AttributeTypeFormulaEditor.vue'),
  get widgetOptions() {
    return {
      clearable: false,
      allowEmpty: false,
      valueIsOption: 'query',
      editorOpener: true,
      editBtn: _('Edit'),
      writeText: (value: string | number) => String(written(value)),
      formatValue,
    }
  },
  getReprWidgets(_object, entry, field) {
    const date = dateOf(entry?.value, field)
    return [
      {
        type: 'label',
        value: date ? formatDays(date) : String(written(entry?.value)),
        tooltip: field.name,
      },
    ]
  },
  compare: compareValues,
  getFilters: defaultAttributeFilters,
}
