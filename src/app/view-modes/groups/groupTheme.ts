import { darken, lighten, mostReadable, safeColor } from '@/app/common/colors'
import { services } from '@/app/registry'

/**
 * The class that gives a list the colour of its group, with the shades that its parts need. There is one for each
 * colour; the styles of the parts read its properties.
 */
export function groupTheme(color: string | null | undefined): string | undefined {
  const safe = safeColor(color)
  if (!safe?.startsWith('#')) return undefined
  return services.stylesheetService.createTheme(`group-color-${safe.slice(1)}`, safe, (theme) => {
    const shade = (amount: number) => darken(theme.color, amount)
    const thumb = mostReadable(theme.color, [shade(25), lighten(theme.color, 25)])
    return `.${theme.wrappercls} {
  --group: ${theme.color};
  --group-text: ${theme.textColor};
  --group-line: ${shade(10)};
  --group-hole: ${shade(15)};
  --group-soft: ${shade(25)};
  --group-faint: ${shade(30)};
  --group-thumb: ${thumb};
}`
  })
}
