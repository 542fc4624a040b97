import { appEvents } from '@/app/common/appEvents'
import { safeColor } from '@/app/common/safe'
import { live, touch } from '@/app/live'
import { Injectable, type Services } from '@/app/registry'
import { rootScreen } from '@/app/screen'
import { session } from '@/store/session'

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
declare module '../session/config' {
  interface ServerConfig {
    theme_color?: string | null
  }
}

/** What carries the colour of the interface. */
export type ThemeName = 'sidebar' | 'topbar'

const Base = Injectable('config', 'currentUserAppParams', 'embedService', 'screensize')

/**
 * Which colour the interface has, and where it shows. A page may impose a colour, or suggest one that gives way to
 * the user's own.
 */
export class InterfaceTheme extends Base {
  name?: ThemeName
  /** The user's own colour, empty for none. */
  color = ''
  pageColor: string | null = null
  pageColorUserOverridable = true

  /** Takes up what the user has chosen. A phone has no room for a rail that could carry the colour. */
  reset(): void {
    const { currentUserAppParams, embedService, screensize } = this
    if (screensize.isXS()) this.name = 'topbar'
    else this.name = embedService.enabled ? 'sidebar' : currentUserAppParams.get('theme', 'sidebar')
    this.color = currentUserAppParams.get('theme_color', '')
    this.updateBodyClass()
  }

  updateBodyClass(): void {
    const { classList } = document.body
    classList.remove(...[...classList].filter((name) => name.startsWith('user-theme-')))
    classList.add(`user-theme-${this.name}`)
    this.tell()
  }

  /** A temporary name is not stored; a colour always is. */
  set(name: ThemeName, color?: string, isTemporary = false): void {
    const changes: { theme?: ThemeName; theme_color?: string } = {}
    if (!this.embedService.enabled) {
      this.name = name
      if (!isTemporary) changes.theme = name
    }
    if (color !== undefined) changes.theme_color = this.color = color
    if (Object.keys(changes).length) this.currentUserAppParams.update(changes)
    this.updateBodyClass()
  }

  setPageColor(color?: string | null, isUserOverridable = true): void {
    this.pageColor = safeColor(color) ?? null
    this.pageColorUserOverridable = isUserOverridable
    this.tell()
  }

  getName(): ThemeName | undefined {
    return live(this).name
  }

  /** Components that ask follow the colour. */
  getColor(withPageColor = true): string | undefined {
    const { color, config, pageColor, pageColorUserOverridable } = live(this)
    const ofPage = withPageColor ? pageColor : null
    const imposed = pageColorUserOverridable ? null : ofPage
    return imposed || safeColor(color) || ofPage || safeColor(config.theme_color)
  }

  private tell(): void {
    touch(this)
    appEvents.emit('interfaceThemeUpdated')
  }
}

/** The preferences come with the user, the colour of the installation with its configuration. */
export function followThemeOfUser({ config, currentUser, interfaceTheme }: Services): void {
  const reset = () => interfaceTheme.reset()
  void currentUser.then(() => config.then(reset))
  appEvents.on('signedIn', reset)
  appEvents.on('preferenceRefused', reset)
  rootScreen.on('screensize:changed', reset)
  session.onEnd(reset)
}
