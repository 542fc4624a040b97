/*
 * Defines the field types whose values stand for themselves: texts, web addresses, numbers, times,
 * yes or no, and dates. Each read checks the form of what was sent and returns the value to keep,
 * and none has an answer step, so readers get it as kept. Where fromCell exists, it brings an
 * imported text into a form that read can check.
 */
import { badRequest } from '../../../refusal.ts'
import { readMoment } from '../../../vql/values.ts'
import type { FieldType } from './fieldType.ts'
import { flag } from './options.ts'

function readText(sent: unknown): string {
  if (typeof sent !== 'string' && typeof sent !== 'number') throw badRequest('A text is needed')
  return String(sent)
}

export const text: FieldType = { read: readText }

export const url: FieldType = {
  read(sent) {
    if (Array.isArray(sent)) return sent.map(readText)
    const words = readText(sent)
    // Label and address arrive as one text.
    const [, label, address] = /^(.*\S)\s+(\S+:\S+)$/.exec(words) ?? []
    // “Call us tel:123” becomes [“Call us”, “tel:123”]: the last word is the address if it has a
    // colon inside. “tel:123” alone has no label and stays a text.
    return label ? [label, address] : words
  },
  labels: (value: string | string[]) => [[value].flat().join(' ')],
}

export const number: FieldType = {
  read(sent) {
    // A blank text is left as it is and refused below, since Number would turn it into 0.
    const number = typeof sent === 'string' && sent.trim() ? Number(sent) : sent
    if (typeof number !== 'number' || !Number.isFinite(number)) throw badRequest('A number is needed')
    return number
  },
}

export const time: FieldType = {
  read(sent) {
    // The first part has no upper limit, the others end at 59: 1:30 and 100:05:59 pass, 1:75 and
    // 90 don't.
    if (typeof sent !== 'string' || !/^\d+(:[0-5]\d){1,2}$/.test(sent)) {
      throw badRequest('A time such as 1:30 is needed')
    }
    return sent
  },
}

const answers: Record<string, boolean> = { yes: true, true: true, 1: true, no: false, false: false, 0: false }

export const bool: FieldType = {
  groupable: true,
  read(sent) {
    if (typeof sent !== 'boolean') throw badRequest('Yes or no is needed')
    return sent
  },
  // Case doesn't matter. Any other word gives no boolean, which read refuses.
  fromCell: (text) => answers[text.toLowerCase()],
  labels: (value) => [value ? 'Yes' : 'No'],
}

export const date: FieldType = {
  options: [
    flag('time', 'Also ask for the time'),
    flag(
      'notimezone',
      'Same day everywhere',
      'A date without a time is not converted to the time zone of the reader.',
    ),
  ],
  read(sent) {
    // A text alone stands for the end, with no start. It is also kept as a text, while an object
    // is reduced to start and end.
    const { start = null, end } = (typeof sent === 'string' ? { end: sent } : (sent ?? {})) as {
      start?: unknown
      end?: unknown
    }
    if (!readMoment(end) || (start !== null && !readMoment(start))) throw badRequest('A date is needed')
    return typeof sent === 'string' ? sent : { start, end }
  },
  fromCell(text) {
    // The separator is the one that labels writes, a dash with a space on each side, so a range
    // shown there splits again into its two ends.
    const [start, end] = text.split(' – ')
    return end ? { start, end } : text
  },
  labels(value: string | { start: string | null; end: string | null }) {
    const { start, end } = typeof value === 'string' ? { start: null, end: value } : value
    return [start ? `${start} – ${end}` : String(end)]
  },
}
