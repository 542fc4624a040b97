/** Puts a text on the clipboard. Answers whether it got there. */
export async function copyText(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text)
    return true
  } catch {
    return copyBySelection(text)
  }
}

/** Pages on plain http have no clipboard of their own. */
function copyBySelection(text: string): boolean {
  const { activeElement } = document
  const field = Object.assign(document.createElement('textarea'), { value: text, readOnly: true })
  // Beside the focused element, since a dialog keeps the focus inside.
  ;(activeElement?.parentElement ?? document.body).append(field)
  field.select()
  const copied = document.execCommand('copy')
  field.remove()
  if (activeElement instanceof HTMLElement) activeElement.focus()
  return copied
}
