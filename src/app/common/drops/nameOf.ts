const ownName = (element: Element): string | undefined =>
  element.ariaLabel ||
  (element as HTMLInputElement).labels?.[0]?.innerText.trim() ||
  element.getAttribute('alt') ||
  undefined

/** Roughly what a screen reader calls an element. One without a text goes by the first picture or field in it. */
export const nameOf = (element: HTMLElement): string =>
  ownName(element) ||
  element.innerText.trim().slice(0, 80) ||
  element.title ||
  ([...element.querySelectorAll('*')].map(ownName).find(Boolean) ?? '')
