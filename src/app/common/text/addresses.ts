import { services } from '@/app/registry'

/** Whether a text may link to the address, or show the picture there. */
export const isAllowedAddress = (address: string): boolean =>
  !/^[^/?#]*:/.test(address) || /^(https?|mailto|tel|skype):/i.test(address)

/** Addresses without a scheme of their own belong to the server. */
export function fullAddress(address: string): string {
  if (/^([a-z]+:|\/\/)/i.test(address)) return address
  return services.baseUrl.absolute(address.startsWith('/') ? address : `/${address}`)
}
