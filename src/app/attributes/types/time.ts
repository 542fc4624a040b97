/*
 * Describes a field type for durations that are held as text, such as "1:30". Typed text passes
 * through a lenient reader before it is stored, while sorting and totals turn the stored text into
 * seconds. Totals are then written out as text again, with seconds.
 */
import { _ } from '@/app/common/translation'
import { defaultAttributeFilters } from '../defaultAttributeFilters'
import type { AttributeTypeDescriptor } from '../descriptor'
import { cmp } from '../values'
import { inputWidget } from './input'

/** Of "1:30" or "1:30:00"; anything else lasts no time. */
function secondsOf(value: unknown): number {
  const [, hours, minutes, seconds = 0] = /^(\d+):(\d+)(?::(\d+))?$/.exec(String(value).trim()) ?? []
  // The hours are still text here, so "0" counts as present and "0:30" gives 1800.
  return hours ? Number(hours) * 3600 + Number(minutes) * 60 + Number(seconds) : 0
}

function formatSeconds(seconds: number): string {
  // 5400 seconds become 1, 30 and 0, hence "1:30:00". Hours are not wrapped at 24.
  const [hours, ...rest] = [seconds / 3600, (seconds / 60) % 60, seconds % 60].map(Math.floor)
  return [hours, ...rest.map((part) => String(part).padStart(2, '0'))].join(':')
}

/** Hours as people write them, as "1:30". What cannot be read stays as it is, for the server to refuse. */
function readHours(text: string): string {
  // A bare number counts as hours: "1,5" and "90m" both end as "1:30". Text with a colon does not
  // match and is returned untouched.
  const typed = /^(?:(\d+(?:[.,]\d+)?) *(?:h|$))? *(?:(\d+) *(?:m|min)?)?$/i.exec(text.trim())
  if (!typed?.[0]) return text
  const [, hours = '0', minutes = '0'] = typed
  const total = Math.round(Number(hours.replace(',', '.')) * 60) + Number(minutes)
  return formatSeconds(total * 60).replace(/:00$/, '')
}

const aggregate = (join: (seconds: number[]) => number) => (values: unknown[]) =>
  formatSeconds(join(values.map(secondsOf)))

export const attributeTypeTime: AttributeTypeDescriptor<'time'> = {
  name: 'time',
  get title() {
    return _('Time')
  },
  get description() {
    return _('A time')
  },
  icon: 'clock-o',
  important: true,
  sortable: true,
  batchable: true,
  copyable: true,
  canHaveDefaultValue: true,
  ...inputWidget,
  widgetOptions: { inputPlaceholder: '00:00:00', readText: readHours },
  getReprWidgets: (_object, entry, { name }) => [
    { type: 'label', icon: 'clock-o', value: entry?.value, tooltip: name },
  ],
  // Compared as seconds, since as text "10:00" would come before "9:00".
  compare: (_a, a, _b, b) => cmp(secondsOf(a?.value), secondsOf(b?.value)),
  getFilters: defaultAttributeFilters,
  aggregates: {
    sum: aggregate((all) => all.reduce((sum, seconds) => sum + seconds, 0)),
    min: aggregate((all) => Math.min(...all)),
    max: aggregate((all) => Math.max(...all)),
  },
}
