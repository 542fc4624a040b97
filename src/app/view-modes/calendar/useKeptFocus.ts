import { onBeforeUpdate, onUpdated } from 'vue'
import { itemOf } from '@/app/common/drag'
import { focusFirst } from '@/app/common/layers/focus'
import { layers } from '@/app/common/layers/stack'
import type { CalendarEvent } from './calendarEvent'

const idOf = (element: Element) => (itemOf(element) as CalendarEvent | undefined)?.id

/** An event that moves to another day gets another element there, which takes over the focus, or gets it back from a dialog. */
export function useKeptFocus(elements: () => HTMLElement[]): void {
  let holders: HTMLElement[] = []
  onBeforeUpdate(() => {
    const inUse = new Set([document.activeElement, ...layers.flatMap(({ openers }) => openers)])
    holders = elements().filter((element) => inUse.has(element))
  })
  onUpdated(() => {
    for (const gone of holders.filter((element) => !element.isConnected)) {
      const successor = elements().find((element) => idOf(element) === idOf(gone))
      if (!successor) continue
      for (const { openers } of layers) if (openers.includes(gone)) openers.unshift(successor)
      if (document.activeElement === document.body) focusFirst(successor)
    }
  })
}
