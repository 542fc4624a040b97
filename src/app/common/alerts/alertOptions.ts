import type { TrustedHtml } from '../safe'

export type AlertType = 'info' | 'warning' | 'success' | 'error'

export interface AlertOptions {
  title: string
  /** Line breaks show. Markup only as the output of `_trust`. */
  text?: string | TrustedHtml
  type?: AlertType
  confirmButtonText?: string
  confirmButtonColor?: string
  showCancelButton?: boolean
  cancelButtonText?: string
  /** The keys begin at the cancel button: whoever presses Enter once more than needed changes nothing. */
  startsAtCancel?: boolean
  /** The keys begin at no button: the alert comes while somebody is writing, and what is typed on is no answer. */
  startsAtText?: boolean
  /** A cross that ends the dialog without an answer, for when the cancel button is an answer of its own. */
  showCloseButton?: boolean
  /** The dialog holds one field and answers with its value. */
  input?: 'text' | 'password'
  /** What the field holds at first. */
  inputValue?: string
  /** Rejects with the message that shows under the field; the dialog then stays open. */
  inputValidator?: (value: string) => Promise<unknown>
  /** The alert stays when the user goes to another page. Reports do, questions go with the page that asked them. */
  ofApplication?: boolean
}

/** True for the confirm button, or the typed value; false for the cancel button. */
export type AlertAnswer = boolean | string
