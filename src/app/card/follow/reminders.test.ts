/*
 * Checks the date that a reminder is sent with and the sentence that describes it. Expected times
 * are written as local ones and converted, so the tests hold in any time zone.
 */
import { afterEach, expect, it, vi } from 'vitest'
import type { CardReminder, FieldValue } from '@/services/records'
import { reminderDate, type ReminderTime } from './reminderDate'
import { reminderRecap } from './reminderRecap'

/**
 * Gives the server's form: UTC, a space for the "T", no fraction and no zone.
 */
const utcOf = (local: string) => new Date(local).toISOString().slice(0, 19).replace('T', ' ')
afterEach(() => vi.useRealTimers())

// From 10:37:25, 30 minutes lead to 11:07 with the seconds dropped. An empty span counts as 0
// days, and hour 00 with PM becomes 12:00 of the same day.
it.each<[Partial<ReminderTime>, string]>([
  [{}, '2024-03-08T00:00'],
  [{ span: 30, spanUnit: 'minutes' }, '2024-03-07T11:07'],
  [{ span: 2, spanUnit: 'weeks', hours: '07', minutes: '45', amPm: 'PM' }, '2024-03-21T19:45'],
  [{ span: '', amPm: 'PM' }, '2024-03-07T12:00'],
])('reminds in %o at %s', (time, local) => {
  vi.setSystemTime(new Date('2024-03-07T10:37:25'))
  const defaults = { span: 1, spanUnit: 'days', hours: '00', minutes: '00', amPm: 'AM' } as const
  expect(reminderDate({ ...defaults, ...time })).toBe(utcOf(local))
})

it.each([
  ['creator', undefined, 'For selected members in fields, card subscribers and me'],
  [null, '2024-03-09', 'For selected members in fields and card subscribers - 2 days before Due'],
  [
    null,
    utcOf('2024-03-06T21:00'),
    'For selected members in fields and card subscribers - 3 hours after Due',
  ],
])('tells a reader who is %s of a reminder tied to %s', (user_target, end, recap) => {
  // The recap names targets in reverse order. "robots" has no label and is dropped, as is the
  // creator unless `user_target` says so.
  const targets = ['creator', 'subscribers', 'robots', 'members']
  const reminder = { targets, user_target, reminding_date: utcOf('2024-03-07T00:00') } as CardReminder
  expect(reminderRecap(reminder, end ? ({ name: 'Due', value: { end } } as FieldValue) : undefined)).toBe(
    recap,
  )
})
