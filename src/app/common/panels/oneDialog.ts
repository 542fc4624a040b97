import type { OpenDialog } from '../modal'

/**
 * Keeps a dialog from being open twice. Asked for the same subject again, it answers nothing; asked for another, it
 * closes the one that is open.
 */
export function oneDialog<Subject, Result>() {
  type Dialog = OpenDialog<Result | undefined>
  let shown: { subject: Subject; dialog: Dialog } | undefined

  return (subject: Subject, open: () => Dialog): Dialog | undefined => {
    if (shown?.subject === subject) return
    shown?.dialog.close(undefined)
    const dialog = open()
    shown = { subject, dialog }
    const forget = () => {
      if (shown?.dialog === dialog) shown = undefined
    }
    dialog.then(forget, forget)
    return dialog
  }
}
