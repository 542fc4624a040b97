import { shallowRef } from 'vue'
import { appEvents } from '@/app/common/appEvents'
import { safeColor } from '@/app/common/safe'

declare module '@/app/registry' {
  interface Services {
    interfaceTheme: InterfaceTheme
  }
}
declare module '@/app/common/appEvents' {
  interface AppEvents {
    interfaceThemeUpdated: []
  }
}

/** The colour in which the application shows: that of the open workspace or organisation. */
export class InterfaceTheme {
  private readonly color = shallowRef<string | null>(null)

  get pageColor(): string | null {
    return this.color.value
  }

  setPageColor(color?: string | null): void {
    this.color.value = safeColor(color) ?? null
    appEvents.emit('interfaceThemeUpdated')
  }
}
