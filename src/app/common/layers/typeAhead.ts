import { nextTask } from '@/store/nextTask'
import type { Off } from '@/store/emitter'
import { frames, isTextField } from './focus'

/** They have been pressed for something that will take the focus. */
const openers = new Set<Element>()
let kept: (() => void)[] = []
let isHandingOver = false

/** A dialog that is there may still wait for some of its parts. */
const unfilled = `${frames}:has(.loading-mark, .mod-coming), .modal-window:has(> .modal-dialog > .loading-mark)`
export const isUnfilled = (frame: Element): boolean => frame.matches(unfilled)
const listOfItems = '.menu-panel:not(:has(.menu-item-component))'

/** Safari gives the focus to what is around a pressed button. */
const isAwaited = (focused: Element | null): boolean =>
  !!focused &&
  !isTextField(focused) &&
  (isUnfilled(focused) || [...openers].some((opener) => opener.contains(focused) || focused.contains(opener)))

/** Keys that are pressed on the opener wait from now on, until the answer is called. */
export function awaitFocus(opener: Element): Off {
  openers.add(opener)
  return () => openers.delete(opener)
}

/** A key as if it were pressed now. By itself, a browser acts on real ones alone. */
export function press(key: string, shiftKey = false): void {
  const event = new KeyboardEvent('keydown', { key, shiftKey, bubbles: true, cancelable: true })
  if (!document.activeElement!.dispatchEvent(event)) return
  const target = document.activeElement as HTMLElement
  if (!isTextField(target)) {
    if (key === 'Enter' || key === ' ') target.click()
  } else if (key === 'Backspace') document.execCommand('delete')
  else if (key.length === 1) document.execCommand('insertText', false, key)
  else if (key === 'Enter') {
    if (target instanceof HTMLInputElement) target.form?.requestSubmit()
    else document.execCommand('insertText', false, '\n')
  }
}

function paste(clipboardData: DataTransfer): void {
  const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true })
  const target = document.activeElement!
  if (target.dispatchEvent(event) && isTextField(target))
    document.execCommand('insertText', false, clipboardData.getData('text'))
}

async function handOver(): Promise<void> {
  isHandingOver = true
  for (let frame = document.activeElement; kept.length; await nextTask()) {
    const { activeElement } = document
    if (isAwaited(activeElement)) frame = activeElement
    // What they were meant for has not come. A menu looks for its items by itself.
    else if (activeElement === frame && !frame?.matches(listOfItems)) kept = []
    else kept.shift()!()
  }
  isHandingOver = false
}

function keep(event: Event, act?: () => void): void {
  if (!kept.length && !isAwaited(document.activeElement)) return
  event.preventDefault()
  event.stopPropagation()
  if (act) kept.push(act)
  if (!isHandingOver && kept.length) void handOver()
}

export function keepKey(event: KeyboardEvent): void {
  const { key, shiftKey, ctrlKey, metaKey, isTrusted, repeat } = event
  // Who wants to get away has given up what was typed.
  if (key === 'Escape') kept = []
  if (!isTrusted || ctrlKey || metaKey || !/^(.|Enter|Tab|Backspace|Arrow.+)$/u.test(key)) return
  keep(event, repeat ? undefined : () => press(key, shiftKey))
}

function keepPasted(event: ClipboardEvent): void {
  const { clipboardData, isTrusted } = event
  if (!isTrusted || !clipboardData) return
  // The browser's own is empty afterwards.
  const data = new DataTransfer()
  for (const type of clipboardData.types) data.setData(type, clipboardData.getData(type))
  keep(event, () => paste(data))
}

/**
 * What is loaded when it is needed comes after the press that asked for it. What is typed meanwhile waits, and goes to
 * whatever has the focus then.
 */
export function keepTypedAhead(): void {
  window.addEventListener('keydown', keepKey, true)
  window.addEventListener('paste', keepPasted, true)
  // Who presses something else has given up.
  window.addEventListener('pointerdown', () => (kept = []), true)
}
