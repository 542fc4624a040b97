import { services } from '@/app/registry'
import type { RequestForm } from '@/services/records'

export const getFormURL = ({ slug }: Pick<RequestForm, 'slug'>): string =>
  services.baseUrl.ofPage(services.router.resolve({ name: 'request_form', params: { formSlug: slug } }))

/** The tracking page of a request that was just made: by a form or, with "support", to those who run the server. */
export const confirmationRoute = (token: string, confirm: 1 | 'support' = 1) => ({
  name: 'request',
  params: { requestToken: token },
  query: { confirm },
})
