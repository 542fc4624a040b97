/*
 * Puts up a dialog that shows a typed text, and copies it when the user confirms. The exported
 * functions choose the title and hand over to one shared function; one of them also passes on a
 * callback for the end of the dialog.
 */
import { services } from '@/app/registry'
import { copyText } from '../sharing/copyText'
import { _ } from '../translation'

/** For a text whose place has gone, or is closed to its writer: it has none to come back to. */
function offerTypedText(title: string, text: string, closed?: () => void): void {
  const options = {
    title,
    text,
    type: 'info',
    cancelButtonText: _('Close'),
    confirmButtonText: _('Copy'),
    startsAtText: true,
    ofApplication: true,
  } as const
  // The catch stands before the last step, so `closed` runs after a rejection too. Without a
  // `closed`, that step does nothing.
  void services.swalService
    .confirm(options, () => copyText(text))
    .catch(() => {})
    .then(closed)
}

export const offerDraft = (text: string): void => offerTypedText(_('You have unsaved changes.'), text)

export const offerTextOfGroup = (text: string): void =>
  offerTypedText(_('This group is no longer here. You had typed:'), text)

export const offerTextOfField = (text: string, closed?: () => void): void =>
  offerTypedText(_('This field is no longer here. You had typed:'), text, closed)

export const offerTextOfCard = (text: string, hasMoved = false): void =>
  offerTypedText(
    hasMoved
      ? _('This card has been moved to another workspace. You had typed:')
      : _('This card has been deleted. You had typed:'),
    text,
  )

export const offerTextOfWorkspace = (text: string): void =>
  offerTypedText(_('You are no longer in this workspace. You had typed:'), text)
