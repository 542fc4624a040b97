/*
 * Offers the dates of cards as iCalendar feeds that other programs can follow without signing in.
 * A signed-in user gets an address with a key in it, and the open route turns that key back into
 * the feed. The cards are looked up anew at each request with the rights that the owner has then,
 * so a lost right closes the feed. Feeds live in memory, which means that their addresses end with
 * the process.
 */
import { isDeepStrictEqual } from 'node:util'
import type { Call } from '../call.ts'
import { db, secretKey, type StoredCard } from '../db.ts'
import { publicOrigin } from '../origins.ts'
import { openProjects } from '../projects/answers.ts'
import { Refusal } from '../refusal.ts'
import { canOpenProject } from '../rights.ts'
import { Download, openRoute, route } from '../routes.ts'
import { readMoment } from '../vql/values.ts'
import { cardOf } from './access.ts'
import { fieldsOf } from './rules/fields.ts'
import { filterCards } from './rules/queries.ts'
import { descendantsOf, isLive, projectOf } from './rules/tree.ts'

interface Feed {
  /** The board; without one, the cards of the user's workspaces that match `query`. */
  cardId?: number
  query?: string
  /**
   * Null stands for all date fields of each card.
   */
  fieldId: number | null
  userId: number
}

/** What other calendars follow, by the key in the feed's address: who knows it reads what its owner may. */
const feeds = new Map<string, Feed>()

route('calendar.get_url', 'GET', (call) => addressOf(call, { cardId: cardOf(call).id }))
route('user.get_calendar_url', 'GET', (call) => addressOf(call, { query: '@me state!=done' }))
route('search.get_calendar_url', 'GET', (call) => ({ url: addressOf(call, { query: call.text('q') }) }))

function addressOf(call: Call, cards: Pick<Feed, 'cardId' | 'query'>): string {
  const feed = { ...cards, fieldId: call.optionalNumber('attr_id'), userId: call.user.id }
  // Asking again for the same feed gives the same address. Board, query, field and user all count:
  // one board with all dates and again with a single field makes two feeds.
  let key = [...feeds].find(([, other]) => isDeepStrictEqual(other, feed))?.[0]
  // A refresh drops the old key, so calendars that follow the old address get a 404 from then on.
  if (key && call.flag('refresh_token')) feeds.delete(key)
  if (!key || call.flag('refresh_token')) feeds.set((key = secretKey()), feed)
  return `${publicOrigin(call.request)}/api/1.0/ical/${key}/events.ics`
}

/**
 * Undefined means that the feed is closed: its owner is gone or disabled, or may no longer open
 * the board. An empty list is different, as it still makes a valid calendar without events.
 */
function cardsOf({ cardId, query = '', userId }: Feed): StoredCard[] | undefined {
  const [board, user] = [db.cards.get(cardId), db.users.get(userId)]
  if (!user || user.is_disabled) return
  if (cardId) return board && canOpenProject(user, projectOf(board)) ? descendantsOf(board) : undefined
  const projects = new Set(openProjects(user).map(({ id }) => id))
  const cards = db.cards.where(({ project_id }) => projects.has(project_id))
  return filterCards(cards, query, user)
}

openRoute('calendar.get_calendar', 'GET', (call) => {
  const feed = feeds.get(call.text('token'))
  const cards = feed && cardsOf(feed)
  if (!feed || !cards) throw new Refusal(404, 'There is no such calendar')
  const events = cards
    .filter(isLive)
    .flatMap((card) => datesOf(card, feed.fieldId).flatMap((fieldId) => eventOf(card, fieldId)))
  const lines = ['BEGIN:VCALENDAR', 'VERSION:2.0', 'PRODID:-//Morvane//Cards//EN', ...events, 'END:VCALENDAR']
  return new Download('events.ics', 'text/calendar; charset=utf-8', `${lines.join('\r\n')}\r\n`)
})

/** The field that the feed names, or else all date fields. */
const datesOf = (card: StoredCard, fieldId: number | null): number[] =>
  fieldId ? [fieldId] : fieldsOf(card).flatMap(({ id, type }) => (type === 'date' ? id : []))

/**
 * Commas, semicolons and backslashes have a meaning in calendar texts, so "Nuts, bolts" becomes
 * "Nuts\, bolts". Line breaks turn into spaces, because a break within a title would begin a new
 * calendar line.
 */
const plain = (text: string) => text.replace(/[\\;,]/g, '\\$&').replace(/\s+/g, ' ')

function eventOf(card: StoredCard, fieldId: number): string[] {
  const value = card.attributes.find(({ id }) => id === fieldId)?.value
  const range =
    typeof value === 'string' ? { end: value } : (value as { start?: string | null; end: string } | undefined)
  if (!range) return []
  // Gives what follows the property's name, separator included. "2027-03-01" becomes
  // ";VALUE=DATE:20270301", and "2027-02-26 09:00" becomes ":20270226T090000Z", with the missing
  // seconds filled up by zeros.
  const time = (text: string) => {
    const [day, hours] = text.replace('T', ' ').split(' ')
    const compact = day.replaceAll('-', '')
    return hours ? `:${compact}T${hours.replaceAll(':', '').padEnd(6, '0')}Z` : `;VALUE=DATE:${compact}`
  }
  // A calendar day ends where the next one begins.
  const end = readMoment(range.end)!
  // A text longer than ten characters has a time and is kept. For a plain day, 36 hours after
  // midnight is noon of the next day, so a shift of some hours cannot spoil the date: 2027-03-01
  // gives 2027-03-02.
  const last = range.end.length > 10 ? range.end : new Date(end.time + 36 * 36e5).toISOString().slice(0, 10)
  // The UID is made of card and field, so it stays the same when the date changes, and calendars
  // move the event instead of adding a second one.
  return [
    'BEGIN:VEVENT',
    `UID:card-${card.id}-${fieldId}@morvane.local`,
    `DTSTAMP${time(new Date(card.updated_at * 1000).toISOString().slice(0, 19))}`,
    `DTSTART${time(range.start ?? range.end)}`,
    `DTEND${time(last)}`,
    `SUMMARY:${plain(card.title)}`,
    'END:VEVENT',
  ]
}
