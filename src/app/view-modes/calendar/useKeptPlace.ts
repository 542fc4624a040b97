import type { CalendarOptions } from '@fullcalendar/vue3'
import { useEventListener } from '@vueuse/core'
import type { MaybeRefOrGetter } from 'vue'
import { focusFirst } from '@/app/common/layers/focus'
import { layers } from '@/app/common/layers/stack'
import type { CalendarEvent } from './calendarEvent'
import { eventOf } from './eventInputs'

const openerLists = (element: HTMLElement) =>
  layers.map(({ openers }) => openers).filter((openers) => openers.includes(element))

/** When a card changes, the library draws all events anew and scrolls back to today. The user stays where they were. */
export function useKeptPlace(widget: MaybeRefOrGetter<HTMLElement | null>) {
  const early = { capture: true, passive: true }
  let isInUse = false
  useEventListener(['keydown', 'pointerdown'], () => (isInUse = true), early)
  // It lets go of today after scrolling by wheel or finger, but not by keys or by a tile carried to its edge.
  useEventListener(
    widget,
    'scroll',
    ({ target }) => isInUse && target!.dispatchEvent(new Event('wheel')),
    early,
  )

  /** The event that had the focus, or was to get it back from a dialog. */
  let gone: { id: CalendarEvent['id']; element: HTMLElement } | undefined
  return {
    eventWillUnmount({ el, event }) {
      if (el === document.activeElement || openerLists(el).length)
        gone = { id: eventOf(event).id, element: el }
    },
    eventDidMount({ el, event }) {
      if (gone?.id !== eventOf(event).id) return
      for (const openers of openerLists(gone.element)) openers.unshift(el)
      gone = undefined
      // It is invisible until it has been measured.
      requestAnimationFrame(() =>
        setTimeout(() => document.activeElement === document.body && focusFirst(el)),
      )
    },
  } satisfies CalendarOptions
}
