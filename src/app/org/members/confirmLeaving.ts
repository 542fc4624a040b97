import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'

/** After a refusal, which has been reported, the page stays. */
export function confirmLeaving(question: string, leave: () => Promise<unknown>): void {
  const { router, swalService } = services
  void swalService.confirmDelete(_('Are you sure?'), question, _('Leave'), () =>
    leave().then(() => router.push('/')),
  )
}
