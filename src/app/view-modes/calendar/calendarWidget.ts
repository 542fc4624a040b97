/*
 * Turns cards and groups into calendar events. A card gives one event for each of its date
 * attributes, with dates read by `eventDates` and rights checked per field; a group gives a single
 * event that cannot be edited. The end of whole days is exclusive throughout, so a last day is
 * stored as the start of the day after it.
 */
import type { Dayjs } from 'dayjs'
import { lookOf } from '@/app/card-view/tile/cardLook'
import { shownTitle, titleAbove } from '@/app/card/pendingTitles'
import { endsOf, isDateOnly, parseDate, type DateValue } from '@/app/common/dates/dateValue'
import dayjs from '@/app/common/dates/dayjs'
import { safeColor } from '@/app/common/safe'
import { Injectable } from '@/app/registry'
import type { Card, CardGroup } from '@/services/records'
import { dateValueOf } from '../dates/cardDates'
import type { CalendarEvent, EventDates, EventField } from './calendarEvent'

declare module '@/app/registry' {
  interface Services {
    calendarWidget: CalendarWidget
  }
}

/**
 * From 4 to 6 March, both without a time, gives a start on the 4th and an end at the start of the
 * 7th.
 */
export function eventDates(value: DateValue | null | undefined): EventDates {
  const texts = endsOf(value)
  const [start, end] = [parseDate(texts.start), parseDate(texts.end)]
  // A start alone gives no dates, so the event does not show.
  if (!end) return { allDay: true }
  const endsWithDay = isDateOnly(texts.end!)
  // A single date is kept as the end of the value, but an event needs a start to show.
  if (!start) return { allDay: endsWithDay, start: end }
  return { allDay: endsWithDay || isDateOnly(texts.start!), start, end: endsWithDay ? dayAfter(end) : end }
}

const dayAfter = (date: Dayjs) => date.add(1, 'day').startOf('day')

const groupDate = (date: CardGroup['end_date']) => (date instanceof Date ? dayjs(date) : parseDate(date))

function groupDates({ start_date, end_date }: CardGroup): Omit<EventDates, 'allDay'> {
  const [start, last] = [groupDate(start_date), groupDate(end_date)]
  const end = last && dayAfter(last)
  if (start || !end) return { start, end }
  // On 13 March, a group without a start that is due on the 20th runs from now to the start of the
  // 21st. One due on the 12th shows on that day alone.
  return end.isAfter(dayjs()) ? { start: dayjs(), end } : { start: last }
}

function titleOf(card: Card): string {
  const { ref, path } = card
  // The first is the workspace itself.
  const above = path.reduce((text, parent, index) => (index ? `${text}${titleAbove(parent)} / ` : text), '')
  // Compares with null so that a `ref` of 0 still shows as `#0`.
  return `${ref == null ? '' : `#${ref} `}${above}${shownTitle(card)}`
}

/** Turns cards and groups into the events of a calendar. */
export class CalendarWidget extends Injectable('projectStore', 'rolePermissions') {
  /** Without a field the event has no dates. `dates` spares reading those that the caller has at hand. */
  cardToEvent(card: Card, field?: EventField, dates?: EventDates): CalendarEvent {
    const classNames = ['card-event']
    if (card.finished) classNames.push('finished', ...(card.state === 'completed' ? ['completed'] : []))
    const event: CalendarEvent = {
      id: card.id,
      cardId: card.id,
      title: titleOf(card),
      allDay: true,
      editable: !card.is_archived,
      classNames,
    }
    // The rights and the theme are left out here, and `editable` depends on the archive alone.
    if (!field) return event

    const theme = lookOf(card).model?.style_class_name
    if (theme) classNames.push(theme)
    const project = this.projectStore.tryGetForCard(card)
    // An archived card stays fixed without asking for rights, and a card whose project is not
    // found cannot be edited.
    event.editable &&=
      !!project && this.rolePermissions.isAllowedInProject(project, 'attribute', 'EDIT', field.id)
    // A card can have several dates, so its id alone would not be unique: card 1 with field 901
    // becomes `1-901`.
    event.id = `${card.id}-${field.id}`
    event.attr = field
    return Object.assign(event, dates ?? eventDates(dateValueOf(card, field)))
  }

  cardToEvents(card: Card): CalendarEvent[] {
    return card.attributes
      .filter(({ type }) => type === 'date')
      .map(({ id }) => this.cardToEvent(card, { id }))
  }

  groupToEvent(group: CardGroup): CalendarEvent {
    return {
      id: group.id,
      groupId: group.id,
      groupTypeId: group.type_id,
      title: group.title,
      allDay: true,
      editable: false,
      startEditable: false,
      classNames: ['milestone-event'],
      borderColor: safeColor(group.color) || '#bbb',
      ...groupDates(group),
    }
  }
}
