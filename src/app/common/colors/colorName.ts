import { TinyColor } from '@ctrl/tinycolor'
import { _ } from '../translation'

/** In the order of the colour wheel, up to which angle each goes. */
const hues = (): [name: string, end: number][] => [
  [_('Red'), 15],
  [_('Orange'), 42],
  [_('Yellow'), 70],
  [_('Green'), 165],
  [_('Turquoise'), 200],
  [_('Blue'), 250],
  [_('Purple'), 290],
  [_('Pink'), 345],
  [_('Red'), 360],
]

function nameOf(color: string): string {
  const { h, s, l } = new TinyColor(color).toHsl()
  if (l < 0.1) return _('Black')
  if (l > 0.95) return _('White')
  if (s < 0.15) return _('Gray')
  return hues().find(([, end]) => h <= end)![0]
}

/** What screen readers say of a colour that others choose by eye. The code tells apart two of the same name. */
export const colorName = (color: string | null): string =>
  color ? `${nameOf(color)} ${color}` : _('No color')
