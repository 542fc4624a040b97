import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import { reloadIfReplaced } from './reloadIfReplaced'

let asking: Promise<boolean> | undefined

/**
 * Says that something failed to arrive, where it has no place of its own on the page. Answers whether to try again.
 * What fails while the question is open gets the same answer. A page that has to be loaded anew opens the address.
 */
export function wantsRetry(address?: string): Promise<boolean> {
  return (asking ??= services.swalService
    .confirm({ title: _('This could not be loaded.'), type: 'error', confirmButtonText: _('Try again') })
    .then(
      () => reloadIfReplaced(address).then(() => true),
      () => false,
    )
    .finally(() => (asking = undefined)))
}
