import dayjs from '../dates/dayjs'
import { escapeText, nameMatch, textPattern } from './notation'

/** As queries name them. */
const days = ['yesterday', 'today()', 'tomorrow']

const dateOf = (day: string): string => {
  const date = dayjs().add(days.indexOf(day) - 1, 'day')
  return escapeText(date.format('YYYY-MM-DD'))
}

const name = /\{[^}]*\}/.source
const comparison = /(?:[<>]=?|!=|(?<!~)=)\s*/.source
const day = /(yesterday|today\(\)|tomorrow)(?![\p{L}\p{N}_(])/u.source
/** Texts and names are found as well, so that nothing within them is taken for a day. */
const parts = new RegExp(`${textPattern}|((?:(${name})\\s*)?${comparison})${day}|${name}`, 'gu')

/** These have a time, which the server sorts into days of its own. */
const moments = ['created at', 'updated at']

/**
 * Writes the days in a query as the reader's dates: not every server asks in which time zone he is. For questions
 * only. What is saved is to mean another day tomorrow.
 */
export const inReadersDays = (query: string): string =>
  query.replace(parts, (part: string, before?: string, field = '', day = '') =>
    before && !moments.some((moment) => nameMatch(field as string, moment))
      ? before + dateOf(day as string)
      : part,
  )

/** The reverse, for a query that the server answers and that may be saved. */
export const inWords = (query: string): string =>
  days.reduce((text, day) => text.replaceAll(dateOf(day), day), query)
