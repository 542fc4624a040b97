import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'

/** For what an earlier try has made, or a colleague just the same. Rejects if the user wants no other. */
export function askToCreateAnother(found: { name?: string; title?: string; url?: string }): Promise<void> {
  const name = found.name ?? found.title ?? found.url
  return services.swalService.confirm({
    title: _('Has it been saved already?'),
    text: name
      ? _(
          'Since your first try there is “{name}”, just as you had filled it in then. It may also be from somebody else.',
          { name },
        )
      : _('What you had filled in at your first try is there now.'),
    confirmButtonText: _('Create another'),
    startsAtCancel: true,
  })
}
