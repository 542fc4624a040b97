import { services } from '@/app/registry'
import type { RequestForm } from '@/services/records'

export const getFormURL = ({ slug }: Pick<RequestForm, 'slug'>): string =>
  services.baseUrl.ofPage(services.router.resolve({ name: 'request_form', params: { formSlug: slug } }))

/** The tracking page of a request that was just made. */
export const confirmationRoute = (token: string) => ({
  name: 'request',
  params: { requestToken: token },
  query: { confirm: 1 },
})
