import { TinyColor } from '@ctrl/tinycolor'
import { watchEffect } from 'vue'
import type { Services } from '@/app/registry'
import type { ThemeName } from './interfaceTheme'
import './theme.css'

type Variables = Record<`--theme-${string}`, string>

const withoutColor: Variables = {
  '--theme-base-hue': '169',
  '--theme-base-saturation': '94%',
  '--theme-base-lightness': '20%',
  '--theme-base-luma-sign': '-1',
  '--theme-base-logo': 'var(--topbar-logo-white)',
  '--theme-sidebar-logo': 'var(--sidebar-logo-white)',
  '--theme-sidebar-luma-sign': '-1',
}

const sign = (color: TinyColor) => (color.isLight() ? '1' : '-1')
const logo = (place: string, color: TinyColor) =>
  `var(--${place}-logo-${color.isLight() ? 'black' : 'white'})`

/** What the stylesheets derive the shades of the interface from. A sign is 1 where dark text reads well. */
export function themeVariables(color: string | undefined, name?: ThemeName): Variables {
  if (!color) return withoutColor
  const base = new TinyColor(color)
  const { h, s, l } = base.toHsl()
  const lightness = Math.round(l * 100)
  const shade = base.darken(lightness * 0.25).saturate(2)
  return {
    '--theme-base-hue': String(h),
    '--theme-base-saturation': `${Math.round(s * 100)}%`,
    '--theme-base-lightness': `${lightness}%`,
    '--theme-base-luma-sign': sign(base),
    ...(name === 'topbar' && { '--theme-base-logo': logo('topbar', base) }),
    '--theme-sidebar-logo': logo('sidebar', base),
    '--theme-sidebar-luma-sign': sign(shade),
  }
}

export function paintInterface({ interfaceTheme }: Services): void {
  const { style } = document.documentElement
  // An effect of its own: whoever sets a colour from within another one must not come to depend on it.
  watchEffect(() => {
    const variables = themeVariables(interfaceTheme.getColor(), interfaceTheme.name)
    for (const [name, value] of Object.entries(variables)) style.setProperty(name, value)
  })
}
