/** A copy of a lifted element lies above the page, and is moved along with the pointer. */
export function copyOf(element: HTMLElement): HTMLElement {
  const { width, height } = element.getBoundingClientRect()
  const copy = document.createElement('div')
  copy.className = 'drag-copy'
  copy.append(element.cloneNode(true))
  Object.assign(copy.style, { width: `${width}px`, height: `${height}px` })
  document.body.append(copy)
  return copy
}
