import { TinyColor } from '@ctrl/tinycolor'
import { getReadableTransparentColor as veil, mostReadable, safeColor } from '@/app/common/colors'
import type { Theme } from '@/app/common/colors/stylesheetService'
import { Injectable } from '@/app/registry'
import './cardViewTheme.css'

declare module '@/app/registry' {
  interface Services {
    cardViewTheme: CardViewTheme
  }
}

/** The shades of the colour of an open card; `cardViewTheme.css` says where each is used. */
const template = ({ wrappercls, color, textColor }: Theme): string => `.${wrappercls} {
  --theme: ${color};
  --theme-text: ${textColor};
  --theme-spinner: ${mostReadable('#ffffff', [textColor, color])};
  --theme-note: ${veil(color, 0.05, 0.08)};
  --theme-border: ${veil(color, 0.1, 0.2)};
  --theme-hover: ${veil(color, 0.1, 0.05)};
}`

const nameOf = (color: string): string => `card-view-theme-${new TinyColor(color).toHex()}`

/** Classes that give card views the colour of their card, with one stylesheet for each colour. */
export class CardViewTheme extends Injectable('stylesheetService') {
  /** Nothing for what is no colour. */
  create(color: string | null | undefined): string {
    return safeColor(color) ? this.stylesheetService.createTheme(nameOf(color!), color, template) : ''
  }

  remove(color: string): void {
    this.stylesheetService.remove(nameOf(color))
  }
}
