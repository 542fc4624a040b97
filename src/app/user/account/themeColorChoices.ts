/*
 * Builds the theme colours that a user can pick from: the server's default, the named ones, and a
 * custom one at the end. The custom entry depends on whether the selected colour matches a named
 * one.
 */
import { hexColor, sameColor } from '@/app/common/colorPicker/colors'
import { _ } from '@/app/common/translation'

export interface ThemeColor {
  name: string
  /** Empty for none. */
  color: string
  isCustom?: boolean
}

const defaultThemeColors = (): ThemeColor[] => [
  { name: _('Indigo'), color: '#292961' },
  { name: _('Light Indigo'), color: '#4b4ba3' },
  { name: _('Blue'), color: '#1a3652' },
  { name: _('Light Blue'), color: '#2261a1' },
  { name: _('Red'), color: '#691a16' },
  { name: _('Light Red'), color: '#a62e21' },
  { name: _('Dark'), color: '#2e2e2e' },
  { name: _('Light'), color: '#dfdfdf' },
]

/**
 * Picks from 0 to 2 ** 24 - 1, padded to six digits: 255 becomes `#0000ff`, where plain `ff` would
 * be no valid colour.
 */
const randomColor = () =>
  `#${Math.floor(Math.random() * 2 ** 24)
    .toString(16)
    .padStart(6, '0')}`

/** "Custom" carries the user's colour when that has no name, and else a suggestion. */
export function themeColorChoices(selected: string, ofServer?: string | null): ThemeColor[] {
  const named = defaultThemeColors()
  // An empty selection means the default, so it is not the user's own colour.
  const isOwn = selected && !named.some(({ color }) => sameColor(color, selected))
  return [
    { name: _('Default'), color: hexColor(ofServer ?? '') ?? '' },
    ...named,
    { name: _('Custom'), color: isOwn ? selected : randomColor(), isCustom: true },
  ]
}
