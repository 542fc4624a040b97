import { isTextField } from '../layers/focus'

/** How much of the page's height shows, however far somebody has zoomed in. */
export const visibleHeight = (): number =>
  visualViewport ? visualViewport.height * visualViewport.scale : innerHeight

/** Smaller differences come from rounding. */
const lowestKeyboard = 40

function showField(): void {
  const { activeElement } = document
  if (isTextField(activeElement)) activeElement!.scrollIntoView({ block: 'nearest' })
}

/**
 * Tells the styles what is out of sight while an iPhone's keyboard is up, since the page stays as high as it was.
 * Other devices shrink it. The field that is written in stays in view on both.
 */
export function followKeyboard(): void {
  let height = visibleHeight()
  const measure = () => {
    const { clientHeight, style } = document.documentElement
    const rest = clientHeight - visibleHeight()
    const hidden = rest < lowestKeyboard ? 0 : rest
    const above = Math.min(hidden, visualViewport!.offsetTop)
    style.setProperty('--hidden-above', `${above}px`)
    style.setProperty('--hidden-below', `${hidden - above}px`)
    if (Math.abs(visibleHeight() - height) < lowestKeyboard) return
    height = visibleHeight()
    // Others adapt to the new height first.
    requestAnimationFrame(showField)
  }
  for (const name of ['resize', 'scroll']) visualViewport?.addEventListener(name, measure)
}
