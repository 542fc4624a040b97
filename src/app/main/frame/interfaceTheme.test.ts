/*
 * Tests the choice of the interface colour and of the place that carries it, then the CSS
 * variables worked out from a colour. A fake `document`, backed by a set, receives the body
 * classes, and each test gets a new theme with stubbed services.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import type { Services } from '@/app/registry'
import { rootScreen } from '@/app/screen'
import { followThemeOfUser, InterfaceTheme } from './interfaceTheme'
import { themeVariables } from './themeColors'

const classes = new Set<string>()
// Offers just what `updateBodyClass` uses: iterating over the class names, adding one and removing
// several.
vi.stubGlobal('document', {
  body: {
    classList: {
      [Symbol.iterator]: () => classes.values(),
      add: (name: string) => classes.add(name),
      remove: (...names: string[]) => names.forEach((name) => classes.delete(name)),
    },
  },
})
const update = vi.fn()
const embedService = { enabled: false }
const screensize = { isXS: () => false }
/**
 * Stays empty, so `get` answers the default and `reset` arrives at "sidebar" without a colour of
 * the user's own.
 */
const stored: Record<string, string> = {}
let theme: InterfaceTheme

// The set of classes is not emptied here; `updateBodyClass` itself takes away the theme class that
// an earlier test has left.
beforeEach(() => {
  update.mockClear()
  embedService.enabled = false
  theme = new InterfaceTheme({
    config: { theme_color: '#111111' },
    currentUserAppParams: {
      update,
      get: (key: string, byDefault: unknown) => stored[key] ?? byDefault,
    } as never,
    embedService,
    screensize,
  })
})

// The order of precedence: an imposed page colour, the user's own, a suggested page colour, that
// of the installation. In the last case neither value passes as a colour, so #111111 remains.
it.each([
  { own: '', page: '#aa0000', imposed: false, shown: '#aa0000' },
  { own: '#292961', page: '#aa0000', imposed: false, shown: '#292961' },
  { own: '#292961', page: '#aa0000', imposed: true, shown: '#aa0000' },
  { own: '', page: null, imposed: true, shown: '#111111' },
  { own: 'url(evil)', page: 'red;}', imposed: true, shown: '#111111' },
])('own colour "$own" and page colour $page (imposed: $imposed) show as $shown', (colors) => {
  theme.color = colors.own
  // The second parameter says whether the user may override the colour, the opposite of `imposed`.
  theme.setPageColor(colors.page, !colors.imposed)
  expect(theme.getColor()).toBe(colors.shown)
})

it('a choice is stored, but a temporary name and one made inside another page are not', () => {
  theme.reset()
  theme.set('topbar')
  expect(update).toHaveBeenLastCalledWith({ theme: 'topbar' })
  expect([...classes]).toEqual(['user-theme-topbar'])
  theme.set('sidebar', '#2261a1', true)
  // Only the colour is sent, since the name was given as temporary.
  expect(update).toHaveBeenLastCalledWith({ theme_color: '#2261a1' })

  embedService.enabled = true
  update.mockClear()
  theme.set('topbar')
  // Inside another page the name passed to `set` is ignored, so the one from the call before
  // stays. Without a colour there is nothing to store either.
  expect(theme.getName()).toBe('sidebar')
  expect(update).not.toHaveBeenCalled()
})

it('a phone that is turned gets the theme of its new width', () => {
  theme.reset()
  // The resets that wait for the promises come only after this synchronous test body, so the class
  // checked below is the work of the broadcast.
  followThemeOfUser({
    config: Promise.resolve(),
    currentUser: Promise.resolve(),
    interfaceTheme: theme,
  } as unknown as Services)
  const isXS = vi.spyOn(screensize, 'isXS').mockReturnValue(true)
  rootScreen.broadcast('screensize:changed', 'xs')
  expect([...classes]).toEqual(['user-theme-topbar'])
  isXS.mockRestore()
})

// The second sign belongs to a darker shade. #3399ff has a lightness of 60% and counts as light,
// but a quarter of that is taken off for the sidebar, and at 45% it counts as dark: hence 1 and
// -1.
it.each([
  { color: '#292961', hsl: ['240', '41%', '27%'], signs: ['-1', '-1'], logo: 'white' },
  { color: '#3399ff', hsl: ['210', '100%', '60%'], signs: ['1', '-1'], logo: 'black' },
  { color: '#dfdfdf', hsl: ['0', '0%', '87%'], signs: ['1', '1'], logo: 'black' },
  { color: undefined, hsl: ['169', '94%', '20%'], signs: ['-1', '-1'], logo: 'white' },
])('the interface is painted from $color', ({ color, hsl, signs, logo }) => {
  expect(themeVariables(color, 'topbar')).toEqual({
    '--theme-base-hue': hsl[0],
    '--theme-base-saturation': hsl[1],
    '--theme-base-lightness': hsl[2],
    '--theme-base-luma-sign': signs[0],
    '--theme-base-logo': `var(--topbar-logo-${logo})`,
    '--theme-sidebar-logo': `var(--sidebar-logo-${logo})`,
    '--theme-sidebar-luma-sign': signs[1],
  })
})
