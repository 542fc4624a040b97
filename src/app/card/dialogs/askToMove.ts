import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'

/** For cards and workspaces that go to another owner or workspace. */
export const askToMove = (accept: () => void, isCopy = false) =>
  services.swalService.confirm(
    {
      title: _('Move information'),
      text: _(
        'This action will involve recomputing all card references. Note that access rights may also be impacted',
      ),
      confirmButtonText: isCopy ? _('Copy') : _('Move'),
    },
    accept,
  )
