import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'

/** A colleague may have made just the same. Answers whether to change it; rejects when the question is closed. */
export function askToChange(found: { name?: string; title?: string; url?: string }, canChange: boolean) {
  const { swalService } = services
  const name = found.name ?? found.title ?? found.url
  const question = {
    title: _('Has it been saved already?'),
    text: name
      ? _(
          'Since your first try there is “{name}”, just as you had filled it in then. It may also be from somebody else.',
          { name },
        )
      : _('What you had filled in at your first try is there now.'),
  }
  const another = _('Create another')
  if (!canChange) return swalService.confirm({ ...question, confirmButtonText: another }).then(() => false)
  return swalService._({
    ...question,
    type: 'warning',
    showCancelButton: true,
    cancelButtonText: another,
    confirmButtonText: _('Change it'),
  })
}
