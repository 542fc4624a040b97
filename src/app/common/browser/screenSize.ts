import { ref } from 'vue'
import { rootScreen } from '@/app/screen'

declare module '@/app/screen' {
  interface ScreenEvents {
    'screensize:changed': [size: ScreenSizeName]
  }
}
declare module '@/app/registry' {
  interface Services {
    screensize: ScreenSize
  }
}

export type ScreenSizeName = 'xs' | 'sm' | 'md' | 'lg'

const smallest = { lg: 1200, md: 992, sm: 768 } as const

/** How wide the window is, in the classes that the styles use too. "xs" is a phone. */
class ScreenSize {
  private readonly name = ref<ScreenSizeName>('lg')

  constructor() {
    if (typeof matchMedia !== 'function') return
    const queries = Object.entries(smallest).map(
      ([name, width]) => [name as ScreenSizeName, matchMedia(`(min-width: ${width}px)`)] as const,
    )
    const read = () => queries.find(([, query]) => query.matches)?.[0] ?? 'xs'
    this.name.value = read()
    for (const [, query] of queries) {
      query.addEventListener('change', () => {
        const name = read()
        if (name === this.name.value) return
        this.name.value = name
        rootScreen.broadcast('screensize:changed', name)
      })
    }
  }

  get size(): ScreenSizeName {
    return this.name.value
  }

  /** True on a phone. Templates and computed values that ask follow it. */
  isXS(): boolean {
    return this.name.value === 'xs'
  }
}

export const screenSize = new ScreenSize()

/**
 * Whether fingers are what the device is mostly used with. Its keyboard then covers half of the page: what can be
 * chosen without typing shows first, and a filter takes the focus only when it is tapped.
 */
export const isTouchScreen = (): boolean => matchMedia('(pointer: coarse)').matches
