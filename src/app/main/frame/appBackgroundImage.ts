/*
 * Holds the address of the background picture in a shallow ref, so that readers of `url` follow
 * it, and also announces each `set` through an application event.
 */
import { shallowRef } from 'vue'
import { appEvents } from '@/app/common/appEvents'
import type { Screen } from '@/app/screen'

declare module '@/app/registry' {
  interface Services {
    appBackgroundImage: AppBackgroundImage
  }
}
declare module '@/app/common/appEvents' {
  interface AppEvents {
    appBackgroundImageChanged: []
  }
}

/** The picture behind the page. */
export class AppBackgroundImage {
  private readonly shown = shallowRef<string | null>(null)

  get url(): string | null {
    return this.shown.value
  }

  set(url: string | null = null): void {
    this.shown.value = url
    appEvents.emit('appBackgroundImageChanged')
  }

  /** The picture of before comes back when the screen ends. */
  bindToScope(screen: Screen, url?: string | null): void {
    // Must be read before `set` below, or the screen would bring back its own picture when it
    // ends.
    const previous = this.url
    screen.whenEnded(() => this.set(previous))
    this.set(url)
  }
}
