/*
 * Translates between calendar events and those of the library. `eventInput` stores the original
 * event in `extendedProps`, from where `eventOf` takes it back, and `eventContent` uses that to
 * draw the label.
 */
import type { EventApi, EventDisplayInfo, EventInput } from '@fullcalendar/vue3'
import { iconClass } from '@/app/common/icons'
import { isMidnight, type CalendarEvent } from './calendarEvent'

/** What one of the library's events stands for. */
export const eventOf = ({ extendedProps }: EventApi) => extendedProps.event as CalendarEvent

export function eventInput(event: CalendarEvent): EventInput {
  // Whole days that end on 6 March at 15:00 are passed on with an end at the start of the 7th,
  // while an end at midnight stays as it is.
  const { title, allDay, start, end, editable, classNames, borderColor } = event
  // The library cuts the end of whole days back to midnight, which would lose a last day that has a time.
  const stop = allDay && end && !isMidnight(end) ? end.add(1, 'day').startOf('day') : end
  return {
    title,
    allDay,
    start: start?.toDate(),
    end: stop?.toDate(),
    editable,
    className: classNames.join(' '),
    color: borderColor,
    extendedProps: { event, rank: event.groupId === undefined ? 1 : 0 },
  }
}

/**
 * The content is set as text, so markup in a title shows as it was typed.
 */
const element = (className: string, textContent = '') =>
  Object.assign(document.createElement('span'), { className, textContent })

const flag = () => Object.assign(element(`icon ${iconClass('fa-flag-checkered')}`), { ariaHidden: 'true' })

export function eventContent({ event, timeText }: EventDisplayInfo) {
  const isGroup = eventOf(event).groupId !== undefined
  // `#42 Fix login` is split into `#42 ` and `Fix login`. A group keeps its title whole, even if
  // it begins with such a number.
  const ref = (!isGroup && /^#\d+ /.exec(event.title)?.[0]) || ''
  const label = element('calendar-event-label')
  label.title = event.title
  if (isGroup) label.append(flag())
  if (timeText) label.append(element('calendar-event-time', `${timeText} `))
  if (ref) label.append(element('calendar-event-ref', ref))
  label.append(element('calendar-event-title', event.title.slice(ref.length)))
  return { domNodes: [label] }
}
