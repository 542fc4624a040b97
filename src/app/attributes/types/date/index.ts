import type { Dayjs } from 'dayjs'
import { fromTo } from '@/app/common/dates/dateFormatter'
import type { MenuItemSpec } from '@/app/common/menu'
import {
  endsOf,
  formatDateRange,
  formatStoredDate,
  parseDate,
  storedFormat,
  type DateValue,
} from '@/app/common/dates/dateValue'
import dayjs from '@/app/common/dates/dayjs'
import { _ } from '@/app/common/translation'
import { fieldTerm } from '@/app/common/vql'
import { services } from '@/app/registry'
import type { Attribute, FieldValue } from '@/services/records'
import type { AttributeTypeDescriptor } from '../../descriptor'

type DateField = Pick<Attribute, 'options'> | null

/** How other screens read and write the dates of cards. */
interface DateOperations {
  /** The local time that a stored text means. A date alone is that day everywhere; a relative text is no date. */
  parseDate(field: unknown, text: string | null | undefined): Dayjs | undefined
  /** `force`: with the time of day even at the edge of a day, if the field has times. */
  getFormat(field: DateField, date: Dayjs | null | undefined, force?: boolean): string
  formatOne(field: DateField, date: Dayjs | null | undefined, force?: boolean): string | null
  /** `former`: the value that is changed, whose times of day are kept. */
  formatRange(
    field: DateField,
    start: Dayjs | null | undefined,
    end: Dayjs,
    former?: DateValue | null,
  ): { start: string | null; end: string }
}

const hasTime = (field: DateField) => !!field?.options?.time

const rangeOf = (entry?: FieldValue) => {
  const { start, end } = endsOf(entry?.value as DateValue | null | undefined)
  return { start: parseDate(start), end: parseDate(end) }
}

/** Days of this year go without it. A range within one day names it once. */
export function formatDays(...dates: Dayjs[]): string {
  const year = new Date().getFullYear()
  const isThisYear = dates.every((date) => date.year() === year)
  const format = isThisYear ? 'monthAndDay' : 'medium'
  return [...new Set(dates.map((date) => services.dateFormatter.formatDate(date, format)))].reduce(fromTo)
}

export const attributeTypeDate: AttributeTypeDescriptor<'date'> & DateOperations = {
  name: 'date',
  get title() {
    return _('Date')
  },
  get description() {
    return _('A date')
  },
  icon: 'calendar',
  important: true,
  sortable: true,
  filterable: true,
  batchable: true,
  copyable: true,
  widgetDirective: () => import('./AttributeTypeDate.vue'),
  editorDirective: () => import('./AttributeTypeDateEditor.vue'),
  parseDate: (_field, text) => parseDate(text),
  getFormat: (field, date, force) => storedFormat(date, hasTime(field), force),
  formatOne: (field, date, force) => (date ? formatStoredDate(date, hasTime(field), force) : null),
  formatRange: (field, start, end, former) => formatDateRange(start, end, hasTime(field), former),
  getReprWidgets(_object, entry, { name }) {
    const { start, end } = rangeOf(entry)
    if (!end) return []
    return [
      {
        type: 'label',
        icon: 'clock-o',
        value: start ? formatDays(start, end) : formatDays(end),
        cssclass: `due-date ${services.dateFormatter.getDiffLabel(end) ?? ''}`,
        tooltip: name,
      },
    ]
  },
  /** What holds no date comes last, as cards without a value do. */
  compare(_a, entryOfA, _b, entryOfB) {
    const [a = Infinity, b = Infinity] = [entryOfA, entryOfB].map((entry) => rangeOf(entry).end?.valueOf())
    return Number(a > b) - Number(a < b)
  },
  getFilters(_project, { name }, append) {
    const pick = (comparison: '=' | '<' | '>'): MenuItemSpec[] => [
      {
        datepicker: true,
        select(date) {
          if (date) append(fieldTerm(name, comparison, { text: dayjs(date).format('YYYY-MM-DD') }))
        },
      },
    ]
    return [
      { label: _('No date'), action: () => append(fieldTerm(name, '=', 'empty')) },
      { label: _('Today'), action: () => append(fieldTerm(name, '=', 'today()')) },
      { label: _('Yesterday'), action: () => append(fieldTerm(name, '=', 'yesterday')) },
      { label: _('Tomorrow'), action: () => append(fieldTerm(name, '=', 'tomorrow')) },
      { label: _('Past'), action: () => append(fieldTerm(name, '<', 'today()')) },
      { label: _('Future'), action: () => append(fieldTerm(name, '>', 'today()')) },
      { label: '--' },
      { label: _('Exact date'), submenu: pick('=') },
      { label: _('Before...'), submenu: pick('<') },
      { label: _('After...'), submenu: pick('>') },
    ]
  },
}
