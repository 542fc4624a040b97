import type { Directive } from 'vue'
import { services } from '@/app/registry'

const heightOfBars = 115
const limits = new WeakMap<HTMLElement, () => void>()

/** Limits the height of a list to the window, or with "halfWindow" to half of it. */
export const vResizeDropdown: Directive<HTMLElement, 'halfWindow' | undefined> = {
  mounted(element, { value }) {
    const limit = () => {
      const height = window.innerHeight - heightOfBars
      element.style.maxHeight = `${value === 'halfWindow' ? height / 2 : height}px`
    }
    limits.set(element, limit)
    services.optimizedWindowResize.add(limit)
    limit()
  },
  beforeUnmount(element) {
    services.optimizedWindowResize.remove(limits.get(element)!)
  },
}
