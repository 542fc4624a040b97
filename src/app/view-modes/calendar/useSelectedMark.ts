import type { CalendarOptions } from '@fullcalendar/vue3'
import { watch } from 'vue'
import type { Id } from '@/services/records'
import { eventOf } from './eventInputs'

/**
 * Marks the events of the selected card, and brings the first into view. On their elements: the library would draw
 * all events anew, and the one that has the focus would lose it.
 */
export function useSelectedMark(selected: () => Id | undefined) {
  const cardIds = new Map<HTMLElement, Id | undefined>()
  const mark = (element: HTMLElement) =>
    element.toggleAttribute('data-selected', selected() !== undefined && cardIds.get(element) === selected())

  watch(selected, () => [...cardIds.keys()].filter(mark).at(0)?.scrollIntoView({ block: 'nearest' }), {
    flush: 'post',
  })
  return {
    eventDidMount({ el, event }) {
      cardIds.set(el, eventOf(event).cardId)
      mark(el)
    },
    eventWillUnmount: ({ el }) => void cardIds.delete(el),
  } satisfies CalendarOptions
}
