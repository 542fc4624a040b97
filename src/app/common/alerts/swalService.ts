import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { ApiFailure, OnFailure } from '@/services/apiTypes'
import { Dismissed, openModal } from '../modal'
import { refusedInput } from '../forms/refusedInput'
import { forgettable } from '../records/forgettable'
import type { TrustedHtml } from '../safe'
import { excuse } from '../uncaught'
import AlertDialog from './AlertDialog.vue'
import type { AlertAnswer, AlertOptions, AlertType } from './alertOptions'
import {
  hideProcessingMessage,
  showProcessingErrorMessage,
  showProcessingMessage,
} from './processingMessages'

declare module '@/app/registry' {
  interface Services {
    swalService: AlertDialogs
  }
}

type Callback = () => unknown
type Text = AlertOptions['text']

const confirmColor = '#288628'
const defaultColor = '#DD6B55'

/** Questions, reports and short texts to type, and the lines that show long server work. */
export class AlertDialogs extends Injectable('systemTopBanner') {
  showProcessingMessage = showProcessingMessage
  hideProcessingMessage = hideProcessingMessage
  showProcessingErrorMessage = showProcessingErrorMessage

  private readonly openMessages = new Map<string, Promise<AlertAnswer>>()

  /** Any alert. To close it without an answer rejects the promise. */
  _(options: AlertOptions): Promise<AlertAnswer>
  _(title: string, text?: Text, type?: AlertType): Promise<AlertAnswer>
  _(options: AlertOptions | string, text?: Text, type?: AlertType): Promise<AlertAnswer> {
    const given = typeof options === 'string' ? { title: options, text, type } : options
    return openModal(
      AlertDialog,
      { confirmButtonColor: defaultColor, ...given },
      {
        role: 'alertdialog',
        size: 'small',
        windowClass: 'alert-window',
        ofApplication: given.ofApplication,
      },
    )
  }

  /** A question that came up beside what the user wanted. */
  ask(options: AlertOptions, callback?: Callback): Promise<void> {
    return this.confirmed(
      {
        type: 'info',
        startsAtCancel: true,
        showCancelButton: true,
        cancelButtonText: _('No'),
        confirmButtonText: _('Yes'),
        confirmButtonColor: confirmColor,
        ...options,
      },
      callback,
    )
  }

  confirm(options: AlertOptions | Callback, callback?: Callback): Promise<void> {
    if (typeof options === 'function') return this.confirm({ title: _('Are you sure?') }, options)
    return this.confirmed(
      {
        type: 'warning',
        showCancelButton: true,
        cancelButtonText: _('Cancel'),
        confirmButtonText: _('Confirm'),
        confirmButtonColor: confirmColor,
        ...options,
      },
      callback,
    )
  }

  /** The callback may come after any number of the texts. */
  confirmDelete(callback?: Callback): Promise<void>
  confirmDelete(title: string | null | undefined, callback?: Callback): Promise<void>
  confirmDelete(title: string | null | undefined, subtitle: Text | null, callback?: Callback): Promise<void>
  confirmDelete(
    title: string | null | undefined,
    subtitle: Text | null,
    buttonLabel: string | null | undefined,
    callback?: Callback,
  ): Promise<void>
  confirmDelete(...args: (string | TrustedHtml | Callback | null | undefined)[]): Promise<void> {
    const place = args.findIndex((arg) => typeof arg === 'function')
    const texts = place < 0 ? args : args.slice(0, place)
    const [title, subtitle, label] = texts as [string?, Text?, string?]
    return this.confirmed(
      {
        title: title || _('Are you sure?'),
        text: subtitle,
        type: 'warning',
        showCancelButton: true,
        cancelButtonText: _('Cancel'),
        confirmButtonText: place === 2 ? _('Delete') : label,
      },
      args[place] as Callback | undefined,
    )
  }

  /** Asks for a text. What the callback returns takes its place in the answer. */
  input(message: string, callback?: null, options?: Partial<AlertOptions>): Promise<string>
  input<T>(
    message: string,
    callback: (value: string) => T,
    options?: Partial<AlertOptions>,
  ): Promise<Awaited<T>>
  input(message: string, callback?: ((value: string) => unknown) | null, options?: Partial<AlertOptions>) {
    const answer = this.typed(message, callback, options)
    return forgettable(answer.then(({ value, result }) => (callback ? result : value)))
  }

  requiredInput(message: string, callback?: (value: string) => unknown): Promise<string> {
    const inputValidator = (value: string) =>
      value ? Promise.resolve() : Promise.reject(new Error(_('You need to write something!')))
    return forgettable(this.typed(message, callback, { inputValidator }).then(({ value }) => value))
  }

  info(message: string, title?: string): Promise<AlertAnswer> {
    return this.message('info', message, title)
  }

  success(message: string, title?: string): Promise<AlertAnswer> {
    return this.message('success', message, title)
  }

  error(message: string, title?: string): Promise<AlertAnswer> {
    return this.message('error', message, title)
  }

  /**
   * Reports a failed request, unless `handle` answers that it has dealt with it, or a banner says already that the
   * session has expired.
   */
  makeHttpErrorHandler(handle?: ((failure: ApiFailure) => boolean) | null, after?: OnFailure): OnFailure {
    return (failure) => {
      excuse(failure)
      // Nor is it news to whoever said no when asked whether to send it.
      const isTold =
        (failure as Error) instanceof Dismissed ||
        (failure.status === 401 && this.systemTopBanner.saysSessionLapsed)
      if (!isTold && !handle?.(failure)) {
        if (failure.status === 404)
          void this.error(
            _('It has been deleted, or you may not see it any more.'),
            _('This is no longer there'),
          )
        else if (!failure.status)
          void this.error(
            failure.isTextless
              ? _('Check your connection and try again.')
              : _('What you have typed is still here. Try again when the connection is back.'),
            failure.isUnsent ? _('You are offline') : _('The server cannot be reached.'),
          )
        else
          void this.error(
            _('Something went wrong while handling a request, please reload the page'),
            _('An error occured'),
          )
      }
      after?.(failure)
    }
  }

  /** Reports a failed request; for the given statuses, for 400 and when no answer came, in the words that it brings. */
  makeAutoHttpErrorHandler(statuses: number[], after?: OnFailure): OnFailure {
    return this.makeHttpErrorHandler(({ status, data }) => {
      const isExplained = (!status || status === 400) && data?.error
      if (!isExplained && !statuses.includes(status)) return false
      void this.error(_(data?.error || 'An error occured'))
      return true
    }, after)
  }

  /** The same message is shown once, however many requests fail together. */
  private message(type: AlertType, message: string, title?: string): Promise<AlertAnswer> {
    const key = JSON.stringify([type, message, title])
    const shown = this.openMessages.get(key)
    if (shown) return shown
    // What failed is often the reason why the application leads elsewhere.
    const dialog = this._({ title: title || message, text: title && message, type, ofApplication: true })
    this.openMessages.set(key, dialog)
    const forget = () => this.openMessages.delete(key)
    dialog.then(forget, forget)
    return dialog
  }

  private async answered(options: AlertOptions): Promise<AlertAnswer> {
    const answer = await this._(options)
    if (answer === false) throw new Dismissed('cancel')
    return answer
  }

  /** When the callback's promise tells of a refusal, the same question comes with that text the next time. */
  private async typed(
    message: string,
    callback?: ((value: string) => unknown) | null,
    options?: Partial<AlertOptions>,
  ) {
    const refused = refusedInput<string>(message)
    const answer = this.answered({
      title: message,
      input: 'text',
      inputValue: refused.value,
      text: refused.value && _('You have unsaved changes.'),
      showCancelButton: true,
      cancelButtonText: _('Cancel'),
      ...options,
    })
    answer.catch(({ reason }: Dismissed) => reason === 'cancel' && refused.discard())
    const value = (await answer) as string
    const result = callback?.(value)
    refused.keepUnlessTaken(value, result)
    return { value, result }
  }

  private confirmed(options: AlertOptions, callback?: Callback): Promise<void> {
    const confirmation = this.answered(options).then(() => {})
    // Most callers only care for the confirmation.
    void confirmation.then(callback, () => {})
    return confirmation
  }
}
