import { copyText } from '@/app/common/sharing/copyText'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'

/** For a text whose group has been deleted or archived while it was typed: it has no place to come back to. */
export function offerTypedText(text: string): void {
  const options = {
    title: _('This group is no longer here. You had typed:'),
    text,
    type: 'info',
    cancelButtonText: _('Close'),
    confirmButtonText: _('Copy'),
    ofApplication: true,
  } as const
  void services.swalService.confirm(options, () => copyText(text))
}
