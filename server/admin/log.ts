import type { FastifyInstance } from 'fastify'

const longest = 10_000

/** The newest lines of the server's log. */
export const logLines: string[] = []

export function log(text: string): void {
  logLines.push(`${new Date().toISOString()}  ${text.replace(/\s+/g, ' ')}`)
  if (logLines.length > longest) logLines.splice(0, longest / 10)
}

/** By their patterns: the addresses themselves may hold tokens and the keys of files. */
export function logRequests(app: FastifyInstance): void {
  app.addHook('onResponse', ({ method, routeOptions }, { statusCode }, done) => {
    log(`${statusCode} ${method} ${routeOptions.url ?? '(unknown address)'}`)
    done()
  })
}
