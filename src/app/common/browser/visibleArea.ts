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
    const rest = clientHeight - visibleHeight()
    const hidden = rest < lowestKeyboard ? 0 : rest
    const above = Math.min(hidden, visualViewport!.offsetTop)
    style.setProperty('--hidden-above', `${above}px`)
    style.setProperty('--hidden-below', `${hidden - above}px`)
  }
  for (const name of ['resize', 'scroll']) visualViewport?.addEventListener(name, measure)
}
