import { nextTick } from 'vue'
import { isGone, isTextField } from './focus'
import { dropRest, followTyping, hearAll, isWayOut } from './typing'

/** The text field with the focus, or the one that had it when it went. */
let field: Element | undefined
/** Whoever has pressed Enter, or elsewhere, expects the field to close, perhaps once the server has answered. */
let isWriting = false

function check(): void {
  if (!field || !isGone(field)) return
  forget()
  if (isWriting) dropRest()
}
let removal: ResizeObserver

function forget(): void {
  field = undefined
  removal.disconnect()
}

function enter({ target }: FocusEvent): void {
  if (!isTextField(target)) return
  forget()
  field = target as Element
  removal.observe(field)
  isWriting = false
  hearAll()
}

async function leave({ target }: FocusEvent): Promise<void> {
  // It may be about to go.
  await nextTick()
  check()
  // With the window, the focus leaves the field and comes back.
  if (field === target && document.activeElement !== target) forget()
}

function press(event: KeyboardEvent): void {
  check()
  if (isWayOut(event) || event.key === 'Enter') isWriting = false
}

/**
 * A colleague may delete or move what somebody is writing in. The field goes, and the rest of the sentence would press
 * buttons and act on cards: it does nothing until the user pauses, clicks, or goes elsewhere by a key.
 */
export function dropRestOfLostText(): void {
  removal = new ResizeObserver(check)
  window.addEventListener('focusin', enter, true)
  window.addEventListener('focusout', (event) => void leave(event), true)
  window.addEventListener('input', () => (isWriting = true), true)
  window.addEventListener('keydown', press, true)
  window.addEventListener(
    'pointerdown',
    () => {
      isWriting = false
      hearAll()
    },
    true,
  )
  // It judges each key by what has been noticed here.
  followTyping()
}
