import { useEventListener } from '@vueuse/core'
import { onBeforeUnmount, type Ref } from 'vue'
import { keepFromBrowser } from '@/app/common/drag'

/**
 * Scrolls an area by dragging its background with the mouse. `handles` selects the elements that are background: a
 * press on what lies in them does something else.
 */
export function useDragScroll(
  area: Ref<HTMLElement | null>,
  handles: string,
  isVertical: () => boolean = () => false,
): void {
  let drag: AbortController | undefined

  function start(event: MouseEvent): void {
    const element = area.value!
    if (event.button !== 0 || !(event.target as Element).matches(handles)) return
    const box = element.getBoundingClientRect()
    const vertical = isVertical()
    const aboveBar = event.clientY < box.top + element.clientTop + element.clientHeight
    const besideBar = event.clientX < box.left + element.clientLeft + element.clientWidth
    const hasWidth = element.scrollWidth > element.clientWidth && aboveBar
    const hasHeight = vertical && element.scrollHeight > element.clientHeight && besideBar
    if (!hasWidth && !hasHeight) return

    drag?.abort()
    drag = new AbortController()
    const { signal } = drag
    let [x, y] = [event.pageX, event.pageY]
    const move = ({ buttons, pageX, pageY }: MouseEvent) => {
      // Something else has taken the end of the press.
      if (!buttons) return drag?.abort()
      element.scrollBy({ left: x - pageX, top: vertical ? y - pageY : 0, behavior: 'instant' })
      ;[x, y] = [pageX, pageY]
    }
    document.addEventListener('mousemove', move, { signal })
    document.addEventListener('mouseup', () => drag?.abort(), { signal })
    keepFromBrowser(signal)
  }

  useEventListener(area, 'mousedown', start)
  onBeforeUnmount(() => drag?.abort())
}
