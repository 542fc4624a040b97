/*
 * Holds the options that give the calendar library its class names, date formats and event
 * content. The callbacks turn the state of a button, day or event into classes. Events are ordered
 * by `rank` first, which `eventInput` sets so that groups come above cards.
 */
import type { CalendarOptions } from '@fullcalendar/vue3'
import { joinClassNames as join } from '@fullcalendar/vue3'
import '@fullcalendar/vue3/skeleton.css'
import dayjs from '@/app/common/dates/dayjs'
import { iconClass } from '@/app/common/icons'
import { services } from '@/app/registry'
import { eventContent } from './eventInputs'
import './calendar.css'

export const arrowButtons: CalendarOptions['buttons'] = {
  prev: { iconClass: `icon ${iconClass('bi-chevron-left')}` },
  next: { iconClass: `icon ${iconClass('bi-chevron-right')}` },
}

/**
 * Returns a formatter for one pattern. It builds a local date from the parts that the library
 * passes, so the day stays the same in any time zone, and looks up the date service only when it
 * is called.
 */
const formatted =
  (pattern: string): CalendarOptions['titleFormat'] =>
  ({ date: { year, month, day } }) =>
    services.dateFormatter.format(dayjs(new Date(year, month, day)), pattern)

/** The library brings only its layout: these are the names by which `calendar.css` dresses it. */
export const calendarLook: CalendarOptions = {
  height: '100%',
  toolbarClass: 'calendar-toolbar',
  toolbarSectionClass: 'calendar-toolbar-section',
  toolbarTitleClass: 'calendar-title',
  buttonGroupClass: 'calendar-buttons',
  buttonClass: ({ isSelected, isIconOnly }) =>
    join('button', isSelected && 'is-active', isIconOnly && 'mod-icon'),
  viewClass: 'calendar-grid',
  dayHeaderClass: ({ isToday }) => join('calendar-weekday', isToday && 'is-today'),
  views: {
    // The library would set up its own formats anew for each calendar, which is slow.
    dayGridMonth: { titleFormat: formatted('MMMM YYYY'), dayHeaderFormat: formatted('ddd') },
    // In narrow columns the library would leave a week without any date.
    dayGridWeek: { dayHeaderContent: ({ date }) => services.dateFormatter.format(dayjs(date), 'ddd D') },
  },
  dayHeaderAlign: 'center',
  dayHeaderDividerClass: 'calendar-divider',
  dayRowClass: 'calendar-week',
  // `dow % 6` is 0 for 0 and 6 alone, which are Sunday and Saturday.
  dayCellClass: ({ isToday, isOther, dow }) =>
    join('calendar-day', isToday && 'is-today', isOther && 'is-other', dow % 6 === 0 && 'is-weekend'),
  // The bare number, without anything that a locale might add to it.
  dayCellFormat: ({ date }) => String(date.day),
  dayCellTopClass: 'calendar-day-top',
  dayCellTopInnerClass: 'calendar-day-number',
  dayCellBottomClass: 'calendar-day-bottom',
  highlightClass: 'calendar-highlight',
  eventDisplay: 'block',
  eventOrder: 'rank,start,-duration,allDay,title',
  // An event that runs over several weeks is drawn in pieces, so the classes for start and end go
  // only on the pieces that hold them.
  eventClass: ({ isStart, isEnd, isDragging, isSelected }) =>
    join('calendar-event', isStart && 'is-start', isEnd && 'is-end', (isDragging || isSelected) && 'is-held'),
  eventInnerClass: 'calendar-event-inner',
  // Only an end that can be dragged gets a handle.
  eventAfterClass: ({ isEndResizable }) => join(isEndResizable && 'calendar-event-handle'),
  eventTimeFormat: { hour: 'numeric', minute: '2-digit' },
  eventContent,
}
