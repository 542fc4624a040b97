import { shallowReactive, type AllowedComponentProps, type Component, type VNodeProps } from 'vue'
import type { Screen } from '@/app/screen'
import { session } from '@/store/session'
import { openLayer } from '../layers/layers'
import { mountApart } from '../layers/mountApart'
import { whenNobodyTypes } from '../layers/typing'
import { excuse } from '../uncaught'
import ModalWindow from './ModalWindow.vue'

export interface ModalOptions {
  /** False: none. "static": one that does not close the dialog when it is clicked. */
  backdrop?: boolean | 'static'
  /** Whether Escape dismisses the dialog. */
  keyboard?: boolean
  size?: 'small' | 'medium' | 'large'
  windowClass?: string
  role?: 'dialog' | 'alertdialog'
  /** The dialog is dismissed when this screen ends. */
  screen?: Screen
  /** The dialog may come by itself, and stays when the user goes to another page. */
  ofApplication?: boolean
}

/** What the promise of a dialog is rejected with when it goes without a result. */
export class Dismissed extends Error {
  constructor(readonly reason?: unknown) {
    super(typeof reason === 'string' ? `Dismissed: ${reason}` : 'Dismissed')
    // Most callers only care for the result.
    excuse(this)
  }
}

type AllProps<C> = C extends new (...args: never) => { $props: infer Props }
  ? Props
  : C extends (props: infer Props, ...rest: never) => unknown
    ? Props
    : object

export type DialogProps<C> = Omit<
  AllProps<C>,
  keyof VNodeProps | keyof AllowedComponentProps | 'onClose' | 'onDismiss'
>

export type DialogResult<C> =
  AllProps<C> extends { onClose?: (...args: infer Args) => unknown } ? Args[0] : unknown

/** The promise of a dialog's result, with which its opener can also end it. */
export interface OpenDialog<Result> extends Promise<Result> {
  close(result: Result): void
  dismiss(reason?: unknown): void
}

/**
 * Shows a component as a dialog on top of everything. The component ends it with the events that it
 * declares: `close` with the result, or `dismiss` with a reason, which rejects with `Dismissed`.
 *
 *     const card: Card = await openModal(CardBrowser, { org })
 */
export function openModal<C extends Component>(
  component: C,
  props?: DialogProps<C>,
  options: ModalOptions = {},
): OpenDialog<DialogResult<C>> {
  type Result = DialogResult<C>
  let resolve!: (result: Result) => void
  let reject!: (reason: Dismissed) => void
  const promise = new Promise<Result>((...functions) => ([resolve, reject] = functions))

  const element = document.createElement('div')
  const state = shallowReactive({ open: true })
  const endings: (() => void)[] = []
  const end = (tell: () => void) => {
    if (!state.open) return
    state.open = false
    for (const step of endings) step()
    tell()
  }
  const dialog = Object.assign(promise, {
    close: (result: Result) => end(() => resolve(result)),
    dismiss: (reason?: unknown) => end(() => reject(new Dismissed(reason))),
  })

  function show(): void {
    if (!state.open) return
    endings.push(
      openLayer({
        element,
        modal: true,
        ofApplication: options.ofApplication,
        close(reason) {
          if (reason !== 'escape key press' || options.keyboard !== false) dialog.dismiss(reason)
        },
      }),
    )
    const unmount = mountApart(element, ModalWindow, {
      component,
      componentProps: props,
      options,
      state,
      onClose: dialog.close,
      onDismiss: dialog.dismiss,
      onGone: () => unmount(),
    })
  }
  if (options.ofApplication) whenNobodyTypes(show)
  else show()
  endings.push(session.onEnd(() => dialog.dismiss('signed out')))
  if (options.screen) endings.push(options.screen.whenEnded(() => dialog.dismiss('screen ended')))
  return dialog
}
