import { onScopeDispose, shallowRef } from 'vue'
import { awaitLift, copyOf, EdgeScroller, followPointer, mayLift } from '@/app/common/drag'
import { dateOf, type Day, type Span } from '../dates/days'
import type { CalendarEvent, EventDates } from './calendarEvent'
import { endOn, moveBy } from './weeks'

/** How long a finger rests before it takes something: taps open cards, and swipes scroll. */
const REST = 500

interface Surroundings {
  grid: () => HTMLElement
  /** The first day of each. */
  weeks: () => readonly Day[]
  /** Shows an event with other dates, until it is released or dropped. */
  hold: (event: CalendarEvent) => void
  release: (event: CalendarEvent) => void
  drop: (event: CalendarEvent) => void
  /** The days stay marked until the answer settles. */
  select: (days: Span, at: PointerEvent) => unknown
}

interface Gesture {
  over: (day: Day | undefined, at: PointerEvent) => void
  /** Without a place, nothing is to come of it. */
  end: (at?: PointerEvent) => unknown
}

/** Moving and stretching events, taking cards from outside, and selecting days. Nothing is written before the drop. */
export function useGestures({ grid, weeks, hold, release, drop, select }: Surroundings) {
  const selected = shallowRef<Span>()
  let lifting: AbortController | undefined
  let end: ((at?: PointerEvent) => void) | undefined
  onScopeDispose(() => {
    lifting?.abort()
    end?.()
  })

  /** By the place alone: events reach over the days after their first. */
  function dayAt({ clientX, clientY }: PointerEvent): Day | undefined {
    const body = grid().querySelector('.calendar-weeks')!
    if (!body.contains(document.elementFromPoint(clientX, clientY))) return undefined
    const week = [...body.children].findIndex((row) => clientY < row.getBoundingClientRect().bottom)
    const { left, width } = body.getBoundingClientRect()
    return week < 0 ? undefined : weeks()[week] + Math.floor((7 * (clientX - left)) / width)
  }

  function follow(pressed: PointerEvent, gesture: Gesture): void {
    end?.()
    let at = pressed
    const look = () => gesture.over(dayAt(at), at)
    const pointer = () => ({ x: at.clientX, y: at.clientY })
    const scrolling = new EdgeScroller(pointer(), [{ element: grid(), y: 40 }])
    const following = followPointer(pressed, {
      move(event) {
        at = event
        // Tiles are lifted beside the edges, too.
        if (at.clientX < grid().getBoundingClientRect().left) scrolling.stop()
        else scrolling.follow(pointer())
        look()
      },
      scroll: look,
      end: (isDrop) => end?.(isDrop ? at : undefined),
    })
    end = (dropped) => {
      end = undefined
      following.abort()
      scrolling.stop()
      gesture.end(dropped)
    }
    look()
  }

  /** The weeks keep their heights: none may push another one away from below the pointer. */
  function holdWeeks(): () => void {
    const rows = [...grid().querySelectorAll<HTMLElement>('.calendar-week')]
    const heights = rows.map((row) => row.getBoundingClientRect().height)
    rows.forEach(({ style }, index) => (style.height = `${heights[index]}px`))
    return () => rows.forEach(({ style }) => (style.height = ''))
  }

  /** Shows an event with the dates that it would get on the day below the pointer. Beside the days it gets none. */
  function carry(
    event: CalendarEvent,
    pressed: PointerEvent,
    datesOn: (day: Day) => EventDates | undefined,
    tile?: HTMLElement,
  ): void {
    const box = tile?.getBoundingClientRect()
    const copy = tile && copyOf(tile)
    const releaseWeeks = holdWeeks()
    let held: CalendarEvent | undefined
    let former: Day | undefined
    follow(pressed, {
      over(day, { clientX, clientY }) {
        if (copy) {
          const [x, y] = [clientX - pressed.clientX, clientY - pressed.clientY]
          copy.style.transform = `translate(${box!.left + x}px, ${box!.top + y}px)`
        }
        if (day === former) return
        former = day
        const dates = day === undefined ? undefined : datesOn(day)
        held = dates && { ...event, ...dates }
        if (held) hold({ ...held, classNames: [...event.classNames, 'is-held'] })
        else release(event)
      },
      end(at) {
        copy?.remove()
        releaseWeeks()
        release(event)
        if (at && held) drop(held)
      },
    })
  }

  function selectFrom(from: Day, pressed: PointerEvent): void {
    follow(pressed, {
      over(day) {
        if (day !== undefined) selected.value = { first: Math.min(from, day), last: Math.max(from, day) }
      },
      async end(at) {
        const days = selected.value!
        if (at) await select(days, at)
        if (selected.value === days) selected.value = undefined
      },
    })
  }

  /** A press on a day, an event, or the end by which an event is stretched. */
  function press(pressed: PointerEvent, event?: CalendarEvent): void {
    const from = dayAt(pressed)
    if (!mayLift(pressed) || from === undefined || event?.editable === false) return
    const isEnd = (pressed.target as Element).matches('.calendar-event-handle')
    function lift(): void {
      if (!event) return selectFrom(from!, pressed)
      const datesOn = (day: Day) => (isEnd ? endOn(day, event) : moveBy(day - from!, event))
      carry(event, pressed, (day) => (day === from ? undefined : datesOn(day)))
    }
    lifting?.abort()
    if (!event && pressed.pointerType !== 'touch') lift()
    else lifting = awaitLift(pressed, { rest: REST, sideways: isEnd }, lift)
  }

  /** A tile that is lifted beside the calendar falls on a single day. */
  const take = (event: CalendarEvent, tile: HTMLElement, pressed: PointerEvent) =>
    carry(event, pressed, (day) => ({ allDay: true, start: dateOf(day) }), tile)

  return { selected, press, take }
}
