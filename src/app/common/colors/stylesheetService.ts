import { safeColor, textColor } from './colors'

declare module '@/app/registry' {
  interface Services {
    stylesheetService: StylesheetService
  }
}

export interface Theme {
  /** The class that screens give to what the theme colours; every rule begins with it. */
  wrappercls: string
  color: string
  /** Black or white, whichever reads better on the colour. */
  textColor: string
}

/** Stylesheets made while the application runs: one for each colour that users gave to groups, types or boards. */
export class StylesheetService {
  private readonly added = new Map<string, HTMLStyleElement>()

  /** A name that exists keeps its stylesheet. */
  createFromString(name: string, css: string): void {
    if (this.exists(name)) return
    const element = document.createElement('style')
    element.textContent = css
    document.head.append(element)
    this.added.set(name, element)
  }

  exists(name: string): boolean {
    return this.added.has(name)
  }

  remove(name: string): void {
    this.added.get(name)?.remove()
    this.added.delete(name)
  }

  /**
   * Makes a theme unless it exists, and answers its name, to be used as a class. Colours come from other
   * people, so what is no colour makes no theme.
   *
   *     createTheme(`group-color-${hex}`, color, ({ wrappercls, color }) => `.${wrappercls} { --c: ${color} }`)
   */
  createTheme(name: string, color: string | null | undefined, template: (theme: Theme) => string): string {
    const safe = safeColor(color)
    if (safe && !this.exists(name)) {
      this.createFromString(
        name,
        template({ wrappercls: CSS.escape(name), color: safe, textColor: textColor(safe) }),
      )
    }
    return name
  }
}
