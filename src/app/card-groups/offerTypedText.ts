import { copyText } from '@/app/common/sharing/copyText'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'

/** For a text whose group, or other place, has gone while it was typed: it has none to come back to. */
export function offerTypedText(
  text: string,
  title = _('This group is no longer here. You had typed:'),
): void {
  const options = {
    title,
    text,
    type: 'info',
    cancelButtonText: _('Close'),
    confirmButtonText: _('Copy'),
    ofApplication: true,
  } as const
  void services.swalService.confirm(options, () => copyText(text))
}

export const offerDeletedText = (text: string): void =>
  offerTypedText(text, _('This card has been deleted. You had typed:'))
