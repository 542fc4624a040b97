import type { Directive } from 'vue'
import { services } from '@/app/registry'
import { DropPositionManager, type Hook } from './dropPositionManager'

const placing = new WeakMap<HTMLElement, { place: () => void; listening: AbortController }>()

function managerOf(element: HTMLElement): DropPositionManager {
  const container = ['.board-viewport', '.board'].find((selector) => element.closest(selector))
  const parent = element.parentElement
  const isSubmenu = parent?.classList.contains('dropdown-submenu')
  if (!parent || !(isSubmenu || parent.classList.contains('dropdown'))) {
    return new DropPositionManager({ element, container })
  }
  const [near, far] = element.classList.contains('dropdown-menu-right')
    ? (['right', 'left'] as const)
    : (['left', 'right'] as const)
  // Submenus open beside their item, menus below their button.
  const hook: Hook = isSubmenu ? { x: far, y: 'top' } : { x: near, y: 'bottom' }
  return new DropPositionManager({
    element,
    container,
    hook: { x: near, y: 'top' },
    anchor: { element: parent, hook },
  })
}

/**
 * Keeps a menu that stands beside its button in the page (`.dropdown > .dropdown-menu`) inside the board, for
 * as long as it is shown. One without such a button goes to the pointer when its parent is sent
 * `show.morvane.contextmenu`, with the pointer's event as the detail.
 */
export const vAutoDropPosition: Directive<HTMLElement> = {
  mounted(element) {
    const manager = managerOf(element)
    const place = () => manager.refresh()
    const placeAtPointer = (notice: Event) => {
      const { pageX, pageY } = (notice as CustomEvent<MouseEvent>).detail
      manager.refresh({ x: pageX, y: pageY })
    }
    const listening = new AbortController()
    const { signal } = listening
    element.parentElement?.addEventListener('show.morvane.contextmenu', placeAtPointer, { signal })
    element.addEventListener('refresh.autoDropPosition', place, { signal })
    placing.set(element, { place, listening })
    services.optimizedWindowResize.add(place)
    place()
  },
  updated(element) {
    placing.get(element)?.place()
  },
  beforeUnmount(element) {
    const { place, listening } = placing.get(element)!
    services.optimizedWindowResize.remove(place)
    listening.abort()
  },
}
