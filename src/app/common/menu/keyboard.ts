import { nextTick } from 'vue'
import { isTouchScreen } from '../browser/screenSize'
import { isUnfilled, keepKey } from '../layers/typeAhead'
import { isTextField } from '../layers/focus'
import { typingPause } from '../layers/typing'
import type { Menu } from './Menu'

declare global {
  interface FocusOptions {
    focusVisible?: boolean
  }
}

const controls =
  ':is(button, input, select, textarea, a[href], [tabindex="0"]):not(:disabled, [tabindex="-1"])'

/** Puts the focus into a field, now or when the drop that holds the menu opens. */
export function focusField(field?: HTMLElement | null): void {
  if (isTouchScreen() && field?.matches('[data-filters]')) return
  if (field?.isConnected) return field.focus({ preventScroll: true })
  field?.closest('.pretty-menu')?.querySelector('[autofocus]')?.removeAttribute('autofocus')
  field?.setAttribute('autofocus', '')
}

/** Of the choices that the filter of a panel has left, the one of that very name, or else the first. */
export function firstFiltered(panel: HTMLElement, name: string): HTMLElement | undefined {
  const buttons = panel.querySelectorAll<HTMLElement>(
    '[data-filterable] button:not([aria-expanded], .menu-help)',
  )
  const choices = [...buttons].filter((button) => button.checkVisibility())
  const nameOf = (choice: HTMLElement) => choice.querySelector('.menu-label')?.textContent?.toLowerCase()
  return choices.find((choice) => nameOf(choice) === name.toLowerCase()) ?? choices[0]
}

/**
 * Whether a key moves the caret of the field it is pressed in, or looks up a choice there. Whoever only walks past a
 * select box or a number changes nothing.
 */
function belongsToField(target: HTMLElement, key: string): boolean {
  if (target instanceof HTMLTextAreaElement) {
    const edge = key === 'ArrowUp' ? 0 : key === 'ArrowDown' ? target.value.length : -1
    return target.selectionStart !== edge || target.selectionEnd !== edge
  }
  if (target instanceof HTMLInputElement) {
    return key !== 'ArrowUp' && key !== 'ArrowDown'
  }
  if (target instanceof HTMLSelectElement) return key.length === 1
  return isTextField(target) || target.matches('[role="slider"]')
}

/** The next control on another line, up (-1) or down (1), nearest to the straight way there. */
function onNextLine(all: HTMLElement[], from: HTMLElement, step: 1 | -1): HTMLElement | undefined {
  const { top, bottom, left } = from.getBoundingClientRect()
  let best: { control: HTMLElement; box: DOMRect } | undefined
  for (let index = all.indexOf(from) + step; all[index]; index += step) {
    const control = all[index]
    if (!control.checkVisibility()) continue
    const box = control.getBoundingClientRect()
    if (step > 0 ? box.top < bottom - 1 : box.bottom > top + 1) continue
    if (best && (step > 0 ? box.top >= best.box.bottom : box.bottom <= best.box.top)) break
    if (!best || Math.abs(box.left - left) < Math.abs(best.box.left - left)) best = { control, box }
  }
  return best?.control
}

/** The control beside another one on its line. */
function beside(all: HTMLElement[], from: HTMLElement, step: 1 | -1): HTMLElement | undefined {
  const { top, bottom } = from.getBoundingClientRect()
  for (let index = all.indexOf(from) + step; all[index]; index += step) {
    if (!all[index].checkVisibility()) continue
    const box = all[index].getBoundingClientRect()
    return box.top < bottom && box.bottom > top ? all[index] : undefined
  }
}

/** The letters typed in a row, when the last one came, and where they have led. */
let typed = { letters: '', at: 0, to: undefined as HTMLElement | undefined }

const isInWord = ({ target, timeStamp }: KeyboardEvent) =>
  typed.to === target && timeStamp < typed.at + typingPause

/**
 * The item that begins with the letters typed in a row. One letter again and again goes through all that have it. Where
 * no name fits, the panel takes the focus, so that Enter presses nothing else.
 */
function lookUp(all: HTMLElement[], panel: HTMLElement, event: KeyboardEvent): HTMLElement {
  const key = event.key.toLowerCase()
  const word = isInWord(event) ? typed.letters : ''
  const letters = word + key
  const next = all.indexOf(event.target as HTMLElement) + 1
  const find = (text: string, start: number) =>
    [...all.slice(start), ...all.slice(0, start)].find(
      (control) => control.textContent?.trim().toLowerCase().startsWith(text) && control.checkVisibility(),
    )

  const isRepeated = letters === key.repeat(letters.length)
  const found = find(letters, word && next ? next - 1 : next) ?? (isRepeated ? find(key, next) : undefined)
  typed = { letters, at: event.timeStamp, to: found ?? panel }
  return typed.to!
}

/** Arrows, Home and End move through a menu, Left and Escape go back a panel, and letters begin the filter. */
export function moveFocus(event: KeyboardEvent, menu: Menu): void {
  const { key, target } = event
  if (event.defaultPrevented || event.isComposing || event.ctrlKey || event.metaKey || event.altKey) return
  if (!(target instanceof HTMLElement)) return
  const panel = target.closest<HTMLElement>('.menu-panel')
  if (!panel) return

  const canGoBack = menu.path.length > 1
  if (key === 'Escape') {
    if (!canGoBack) return
    event.preventDefault()
    return menu.back()
  }
  if (belongsToField(target, key)) return

  if (key.length === 1 && key !== ' ') {
    // The letter itself then lands in the field.
    const filter = panel.querySelector<HTMLElement>('[data-filters]')
    if (filter) return filter.focus()
  }
  const all = [...panel.querySelectorAll<HTMLElement>(controls)]
  const visible = (control: HTMLElement) => control.checkVisibility()
  // After a click, WebKit would go on without a mark.
  const focus = (control?: HTMLElement) => control?.focus({ focusVisible: true })
  const goTo = (control?: HTMLElement) => {
    event.preventDefault()
    focus(control)
  }
  const goToLast = () => {
    event.preventDefault()
    menu.wantsAllRows.value++
    void nextTick(() => focus([...panel.querySelectorAll<HTMLElement>(controls)].findLast(visible)))
  }
  if (key === 'ArrowDown') goTo(onNextLine(all, target, 1) ?? all.find(visible))
  else if (key === 'ArrowUp') {
    const above = onNextLine(all, target, -1)
    if (above) goTo(above)
    else goToLast()
  } else if (key === 'Home') goTo(all.find(visible))
  else if (key === 'End') goToLast()
  else if (key === 'ArrowRight') {
    const next = beside(all, target, 1)
    if (next) goTo(next)
    else if (target.matches('[aria-haspopup]')) target.click()
  } else if (key === 'ArrowLeft') {
    const next = beside(all, target, -1)
    if (next) goTo(next)
    else if (canGoBack) menu.back()
  } else if (key.startsWith('Page')) {
    // A closed select box would take another choice.
    if (target instanceof HTMLSelectElement) event.preventDefault()
    // A blank after a rest presses the button.
  } else if (key.length === 1 && (key !== ' ' || isInWord(event))) {
    if (!isUnfilled(panel)) return goTo(lookUp(all, panel, event))
    // What is typed from here on is for what comes.
    goTo(panel)
    keepKey(event)
  }
}
