/** How much of the page's height shows, however far somebody has zoomed in. */
export const visibleHeight = (): number =>
  visualViewport ? visualViewport.height * visualViewport.scale : innerHeight

/** Smaller differences come from rounding. */
const lowestKeyboard = 40

/**
 * Tells the styles what is out of sight while an iPhone's keyboard is up, since the page stays as high as it was.
 * Other devices shrink it.
 */
export function followKeyboard(): void {
  const measure = () => {
    const { clientHeight, style } = document.documentElement
    const covered = clientHeight - visibleHeight()
    const above = covered < lowestKeyboard ? 0 : visualViewport!.offsetTop
    const below = covered < lowestKeyboard ? 0 : covered - above
    style.setProperty('--hidden-above', `${above}px`)
    style.setProperty('--hidden-below', `${below}px`)
  }
  for (const name of ['resize', 'scroll']) visualViewport?.addEventListener(name, measure)
}
