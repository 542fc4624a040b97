/*
 * Shows a `PromptForm` over the visible part of an editor, with at most one open per view.
 * `closers` holds the close function of the open prompt, which `openPrompt` calls before it shows
 * another. Submitting, cancelling, pressing outside and tabbing away all go through `close`, which
 * ends the listeners and unmounts the form. `MenuForm` uses none of this and leaves closing to the
 * drop around it.
 */
import { useEventListener, useTimeoutFn } from '@vueuse/core'
import type { EditorView } from 'prosemirror-view'
import { effectScope, h, type VNode } from 'vue'
import { mountApart } from '../../layers/mountApart'
import { usePressOutside } from '../../text/composing/usePressOutside'
import { _ } from '../../translation'
import type { Field } from './Field'
import PromptForm from './PromptForm.vue'

export interface Prompt<Name extends string> {
  title?: string
  fields: Record<Name, Field>
  callback: (values: Record<Name, string>) => void
}

/**
 * Weak, so that an entry doesn't keep a discarded view in memory.
 */
const closers = new WeakMap<EditorView, () => void>()

export const closePrompt = (view: EditorView): void => closers.get(view)?.()

/** Over the middle of the part of the editor that is in the window. */
function centre(prompt: HTMLElement, editor: HTMLElement): void {
  const { left, right, top, bottom } = editor.getBoundingClientRect()
  // Relative to the editor: from -100 to 500 with a size of 200, the middle of the visible part
  // gives 150 in the window, so 250 here. A prompt that is too large starts at 0.
  const start = (from: number, to: number, size: number) =>
    Math.max(0, (Math.max(0, from) + to - size) / 2 - from)
  prompt.style.left = `${start(left, Math.min(innerWidth, right), prompt.offsetWidth)}px`
  prompt.style.top = `${start(top, Math.min(innerHeight, bottom), prompt.offsetHeight)}px`
}

/** Asks for a few values in a small form above the text. */
export function openPrompt<Name extends string>(view: EditorView, { callback, ...form }: Prompt<Name>): void {
  closePrompt(view)
  const editor = view.dom.parentElement!
  const element = Object.assign(document.createElement('div'), { className: 'rich-text-prompt' })
  const hadFocus = view.hasFocus()
  const scope = effectScope(true)

  function close(): void {
    // Asked before unmounting, which would drop the focus. The editor gets it back only if the
    // prompt still had it, not after a press elsewhere.
    const holdsFocus = element.contains(document.activeElement)
    closers.delete(view)
    scope.stop()
    unmount()
    if (hadFocus && holdsFocus) view.focus()
  }
  function onSubmit(values: Record<string, string>): void {
    // Closing comes first: if the callback opened another prompt, a later `close` would delete
    // that one's entry in `closers`.
    close()
    callback(values)
  }

  editor.append(element)
  const unmount = mountApart(element, PromptForm, {
    ...form,
    submitLabel: _('OK'),
    onSubmit,
    onCancel: close,
  })
  // Measures the element, so the form has to be in it already.
  centre(element, editor)
  element.scrollIntoView({ block: 'nearest' })
  closers.set(view, close)
  scope.run(() => {
    usePressOutside(element, true, close)
    const closeIfLeft = () => element.contains(document.activeElement) || close()
    // At the keydown the focus hasn't moved yet, hence the delay before looking where it went.
    const { start } = useTimeoutFn(closeIfLeft, 500, { immediate: false })
    useEventListener(element, 'keydown', ({ key }) => key === 'Tab' && start())
  })
}

/** The same form as the content of a drop, which closes at the editor's next transaction. */
export const MenuForm = <Name extends string>(view: EditorView, { callback, ...form }: Prompt<Name>): VNode =>
  h(PromptForm, {
    ...form,
    submitLabel: _('Add'),
    onSubmit: callback,
    onCancel: () => view.dispatch(view.state.tr),
  })
