import type { Directive } from 'vue'
import { services } from '@/app/registry'
import { DropPositionManager, type Hook } from './dropPositionManager'

const placing = new WeakMap<HTMLElement, () => void>()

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
 * as long as it is shown.
 */
export const vAutoDropPosition: Directive<HTMLElement> = {
  mounted(element) {
    const manager = managerOf(element)
    const place = () => manager.refresh()
    placing.set(element, place)
    services.optimizedWindowResize.add(place)
    place()
  },
  updated(element) {
    placing.get(element)?.()
  },
  beforeUnmount(element) {
    services.optimizedWindowResize.remove(placing.get(element)!)
  },
}
