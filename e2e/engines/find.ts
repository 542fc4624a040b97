/** One step from some elements to others, as a locator takes it. */
export interface Step {
  css?: string
  /** Matches the name that an element has for screen readers. */
  named?: [pattern: string, flags: string]
  /** Only the innermost elements that hold the text. */
  text?: [pattern: string, flags: string]
  has?: Step[]
  visible?: true
  at?: number
}

/** Runs in the page, so it uses nothing from outside. */
export function find(steps: Step[], root: Element = document.documentElement): Element[] {
  const holds = (text: string | null | undefined, [pattern, flags]: [string, string]) =>
    new RegExp(pattern, flags).test((text ?? '').replace(/\s+/g, ' ').trim())
  const nameOf = (element: Element) => {
    const label = document.getElementById(element.getAttribute('aria-labelledby') ?? '')
    const [outer] = (element as HTMLInputElement).labels ?? []
    const icon = element.querySelector('[role=img]')?.ariaLabel ?? ''
    const texts = [
      element.ariaLabel,
      icon + (label ?? outer ?? element).textContent,
      element.getAttribute('title'),
    ]
    return texts.find((text) => text?.trim())
  }

  let found = [root]
  for (const { css, named, text, has, visible, at } of steps) {
    if (css) found = [...new Set(found.flatMap((element) => [...element.querySelectorAll(css)]))]
    if (named) found = found.filter((element) => holds(nameOf(element), named))
    if (text) found = found.filter((element) => holds(element.textContent, text))
    if (text)
      found = found.filter((element) => !found.some((one) => one !== element && element.contains(one)))
    if (has) found = found.filter((element) => find(has, element).length)
    if (visible) found = found.filter((element) => element.checkVisibility({ visibilityProperty: true }))
    if (at !== undefined) found = found.slice(at).slice(0, 1)
  }
  return found
}
