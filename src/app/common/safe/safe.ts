import { services } from '@/app/registry'

export { safeColor } from '../colors'

const entities: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}

type Text = string | number | null | undefined

export const escapeHtml = (text: Text): string =>
  String(text ?? '').replace(/[&<>"']/g, (character) => entities[character])

/** The values of a message with markup, safe to stand in it: `_trust('<em>{user}</em> …', escaped({ user }))`. */
export const escaped = <Name extends string>(values: Record<Name, Text>): Record<Name, string> =>
  Object.fromEntries(
    Object.entries<Text>(values).map(([name, value]) => [name, escapeHtml(value)]),
  ) as Record<Name, string>

/** Markup that may be shown as such. Only `TrustedText` shows it. */
export class TrustedHtml {
  constructor(readonly html: string) {}
}

/** The full form of an address, or nothing unless it has one of the given schemes. */
function checkedUrl(address: string | null | undefined, schemes: RegExp): string | undefined {
  if (!address) return
  const full = address.startsWith('//')
    ? `https:${address}`
    : address.startsWith('/')
      ? services.baseUrl.absolute(address)
      : address
  try {
    const { href, protocol } = new URL(full)
    return schemes.test(protocol) ? href : undefined
  } catch {
    return
  }
}

/** An address of the server or of another site, as a link may hold it; nothing when it must not be opened. */
export const externalUrl = (address: string | null | undefined): string | undefined =>
  checkedUrl(address, /^(https?|mailto|tel|skype):$/)

/** Opens an address beside the application, without access to it. Answers whether it did. */
export function openExternal(address: string | null | undefined): boolean {
  const url = externalUrl(address)
  if (!url) return false
  if (url.startsWith('http')) window.open(url, '_blank', 'noopener,noreferrer')
  else window.location.assign(url)
  return true
}

export interface ReservedWindow {
  open(address: string): void
  close(): void
}

/** For an address that is known only after a request: browsers let a window open during the click, but not later. */
export function reserveWindow(): ReservedWindow {
  const reserved = services.baseUrl.url ? null : window.open('', '_blank')
  if (reserved) reserved.opener = null
  return {
    open(address) {
      const url = externalUrl(address)
      if (reserved && url) reserved.location.replace(url)
      else openExternal(url)
    },
    close: () => reserved?.close(),
  }
}

/** The address of a picture that may be shown, or nothing. */
export function pictureUrl(address: string | null | undefined): string | undefined {
  const url = checkedUrl(address, /^(https?|blob|data):$/)
  return url?.startsWith('data:') && !/^data:image\//i.test(url) ? undefined : url
}

/** A picture as the value of `background-image`. */
export function cssImage(address: string | null | undefined): string {
  const url = pictureUrl(address)
  return url ? `url("${url.replace(/["\\\n]/g, encodeURIComponent)}")` : 'none'
}
