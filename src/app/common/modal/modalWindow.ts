import { inject, type InjectionKey } from 'vue'

/** What a window gives the frame inside it. */
export interface ModalWindowContext {
  /** The element with this id names the dialog to screen readers. */
  titleId: string
  /** With this one, it is what they read out after the name of an alert. */
  textId: string
  dismiss(reason?: unknown): void
  /** Puts the focus where the dialog wants it, unless it is in the dialog already. */
  takeFocus(): void
}

export const modalWindowKey: InjectionKey<ModalWindowContext> = Symbol('modal window')

/** The window around a component. There is none when the component stands in a page. */
export const useModalWindow = () => inject(modalWindowKey, undefined)
