import { services } from '@/app/registry'

/** Says that something failed to arrive, where it has no place of its own on the page. Answers whether to try again. */
export function wantsRetry(): Promise<boolean> {
  const { _ } = services.translation
  return services.swalService
    .confirm({ title: _('This could not be loaded.'), type: 'error', confirmButtonText: _('Try again') })
    .then(
      () => true,
      () => false,
    )
}
