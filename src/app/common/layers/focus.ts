import { nextTick } from 'vue'

/** What Tab stops at. */
export const reachable =
  ':is(a[href], button, input, select, textarea, [tabindex], [contenteditable="true"]):not([tabindex="-1"], :disabled)'

/** Gives the focus to the first element that takes it. */
export function focusFirst(...elements: (HTMLElement | null | undefined)[]): void {
  for (const element of elements) {
    element?.focus({ preventScroll: true })
    if (element && element === document.activeElement) return
  }
}

/** When what had the focus is about to go: the keyboard goes on from this element, unless it has been taken elsewhere. */
export async function catchFocus(element: () => HTMLElement | null | undefined): Promise<void> {
  await nextTick()
  if (document.activeElement === document.body) focusFirst(element())
}

/** Whether an element has gone from the screen, or is about to: a dialog that closes fades out first. */
export const isGone = (element: Element): boolean =>
  !element.checkVisibility() || !!element.closest('.modal-leave-active')

/** They take the focus for a content that is still on its way. */
export const frames = ':is(.drop, .menu-panel, .attribute-type-content)'

export function passFocusTo(content: Node): void {
  const { activeElement } = document
  if (!activeElement?.matches(frames) || !activeElement.contains(content)) return
  focusFirst(activeElement.querySelector<HTMLElement>('[autofocus]'))
}

function endsOf(element: HTMLElement, { shiftKey }: KeyboardEvent) {
  const { activeElement } = document
  const stops = [...element.querySelectorAll<HTMLElement>(reachable)].filter((stop) => stop.checkVisibility())
  const [first, last] = shiftKey ? [stops.at(-1), stops[0]] : [stops[0], stops.at(-1)]
  return { first, isAtEnd: !first || activeElement === last || (shiftKey && activeElement === element) }
}

/** Whether Tab would leave the element. */
export const isTabLeaving = (element: HTMLElement, event: KeyboardEvent): boolean =>
  endsOf(element, event).isAtEnd

/** Tab goes round inside the element instead of leaving it for the end of the document. */
export function keepTabInside(element: HTMLElement, event: KeyboardEvent): void {
  if (event.key !== 'Tab' || event.defaultPrevented) return
  const { first, isAtEnd } = endsOf(element, event)
  if (!isAtEnd) return
  event.preventDefault()
  first?.focus()
}

/** Whether an element is one that text is typed into. */
export const isTextField = (target: EventTarget | null): boolean =>
  target instanceof Element && Boolean(target.closest('input, textarea, [contenteditable="true"]'))
