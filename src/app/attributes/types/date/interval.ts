import { endsOf, type DateValue } from '@/app/common/dates/dateValue'

/** A date counted from the day on which an automation runs, as it is typed. */
export interface Interval {
  amount: string
  unit: string
}

const part = String.raw`\s*[+\-]?\d+[dwmy]\s*`
/** What can be read: "3", "2w" or "+1d -> +5d". */
const readable = String.raw`\s*[+\-]?\d+\s*|${part}(->${part})?`

const days = { d: 1, w: 7, m: 30.5, y: 366 }

/** What a field takes that holds this text. Nothing does while a range ends before it starts. */
export function patternFor(amount: string): string {
  const [start, end = start] = amount
    .split('->')
    .map((text) => parseInt(text) * days[text.trim().at(-1) as keyof typeof days])
  return end < start ? '(?!)' : readable
}

/** "+1d -> +5d" and "2w" name their units themselves. */
export const needsUnit = (amount: string): boolean => !/->|[dwmy]\s*$/.test(amount)

export function readInterval(value?: DateValue | null): Interval {
  const { start, end } = endsOf(value)
  if (!end || !/^[+-]/.test(end)) return { amount: '', unit: 'd' }
  const text = start ? `${start} -> ${end}` : end
  const [, amount = text, unit = 'd'] = /^([+-]\d+)([dwmy])$/.exec(text) ?? []
  return { amount, unit }
}

export const writeInterval = ({ amount, unit }: Interval): string =>
  `${amount}${needsUnit(amount) ? unit : ''}`
    .split('->')
    .map((text) => text.trim().replace(/^(?=\d)/, '+'))
    .join(' -> ')
