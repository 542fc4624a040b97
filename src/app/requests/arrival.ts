import { services } from '@/app/registry'
import type { RequestForm } from '@/services/records'

/**
 * How the sender came to the page of a form, as far as the form captures it. The server cannot see it: what stands behind
 * the hash of an address is never sent, and requests name this page as the one that they come from.
 */
export function arrivalAt({ fields }: Pick<RequestForm, 'fields'>): {
  referrer?: string
  utm_source?: string
} {
  const { name, query } = services.router.currentRoute.value
  // Members fill forms in on their boards, too.
  if (name !== 'request_form') return {}
  const captures = (type: string) => fields.some((field) => field.type === type)
  // Tools that mark links put their keys before the hash.
  const source = [query.utm_source].flat()[0] ?? new URLSearchParams(location.search).get('utm_source')
  return {
    referrer: (captures('referrer') && document.referrer) || undefined,
    utm_source: (captures('utm_source') && source) || undefined,
  }
}
