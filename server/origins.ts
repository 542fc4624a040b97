import type { IncomingMessage } from 'node:http'
import type { FastifyRequest } from 'fastify'

const localHosts = /^(localhost|127(\.\d+){3}|\[::1\])$/

/** The phone shell and pages on this machine; nobody else has business here. */
export function isLocalOrigin(origin: string): boolean {
  const url = URL.canParse(origin) ? new URL(origin) : null
  return url !== null && /^(https?|capacitor|ionic):$/.test(url.protocol) && localHosts.test(url.hostname)
}

/** A foreign page names itself in "Origin"; one whose name was made to point at this machine, in "Host". */
export const isLocalRequest = ({ headers: { origin, host } }: IncomingMessage): boolean =>
  isLocalOrigin(`http://${host ?? ''}`) && (origin === undefined || isLocalOrigin(origin))

const first = (header: string | string[] | undefined) => (Array.isArray(header) ? header[0] : header)

/**
 * Host and port under which the browser sees this server. A proxy may put its own name into "Host"; but when the
 * browser says that a request stays on one origin, the page that sends it stands there, too.
 */
export function publicHost({ headers, host }: FastifyRequest): string {
  const page = headers['sec-fetch-site'] === 'same-origin' ? headers.referer : undefined
  const seen = page && URL.canParse(page) ? new URL(page).host : first(headers['x-forwarded-host'])
  return seen && isLocalOrigin(`http://${seen}`) ? seen : host
}

export const publicOrigin = (request: FastifyRequest): string => `http://${publicHost(request)}`

/** The address to go on to after a page of this server, if it is one of ours. */
export function nextAddress(request: FastifyRequest): string | null {
  const { next } = request.query as { next?: string }
  if (!next) return null
  const url = URL.canParse(next, publicOrigin(request)) ? new URL(next, publicOrigin(request)) : null
  return url && isLocalOrigin(url.origin === 'null' ? `${url.protocol}//${url.host}` : url.origin)
    ? url.href
    : null
}
