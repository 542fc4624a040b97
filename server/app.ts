/*
 * Builds a Fastify server over freshly reset sample data and hands it back before it listens. A
 * request first meets the onRequest hook, then the body parsers, then the page or route that
 * matches it. Whatever is refused or thrown on the way ends in the error handler, which answers
 * with JSON holding an `error` text.
 */
import cookie from '@fastify/cookie'
import cors from '@fastify/cors'
import formbody from '@fastify/formbody'
import multipart from '@fastify/multipart'
import Fastify, { type FastifyError, type FastifyInstance } from 'fastify'
import { logRequests } from './admin/log.ts'
import { clearData } from './db.ts'
import { filePickerPage } from './integrations/filePickers.ts'
import { outboxPage } from './integrations/outbox.ts'
import { isLocalRequest } from './origins.ts'
import { impersonationPages } from './pages/impersonate.ts'
import { linkAccountPage } from './pages/linkAccount.ts'
import { mediaPages } from './pages/media.ts'
import { signInPages } from './pages/signIn.ts'
import { signUpPages } from './pages/signUp.ts'
import { staticPages } from './pages/statics.ts'
import { startPush, stopPush } from './push.ts'
import { Refusal } from './refusal.ts'
import { mountRoutes } from './routes.ts'
import { filePages } from './files/files.ts'
import { fillWithSample } from './sample/index.ts'
import { endAllSessions } from './sessions.ts'
import { testControls } from './testControls.ts'
import './resources.ts'

export interface ServerOptions {
  /** Offers "/test", with which tests slow the server down, make it fail, or start it afresh. */
  testControls?: boolean
}

/** As in the web servers that usually stand before a real one. */
const longestAddress = 8 * 1024

/**
 * Runs when a server is created and is handed to the test controls too, so that a running server
 * can return to the same start. Filling comes last, because clearing after it would take the
 * samples away again.
 */
function resetData(): void {
  endAllSessions()
  clearData()
  fillWithSample()
}

/** A Morvane server with sample data, which listens nowhere yet. */
export async function createServer(options: ServerOptions = {}): Promise<FastifyInstance> {
  resetData()

  const app = Fastify({
    bodyLimit: 64 * 1024 * 1024,
    routerOptions: { maxParamLength: 500 },
    forceCloseConnections: true,
  })
  // Hooks of this kind run before the body is read, so a refused request costs no upload. An
  // address of 8192 characters still passes, one of 8193 gets a 414.
  app.addHook('onRequest', ({ raw, url }, _reply, done) => {
    if (!isLocalRequest(raw)) return done(new Refusal(403, 'This server answers pages on this machine only'))
    done(url.length > longestAddress ? new Refusal(414, 'The address is too long') : undefined)
  })
  await app.register(cookie)
  await app.register(formbody)
  // A file above 32 MiB is cut off at the limit instead of raising an error, so code that reads
  // uploads has to look at the file's truncated mark.
  await app.register(multipart, { limits: { fileSize: 32 * 1024 * 1024 }, throwFileSizeLimit: false })
  await app.register(cors, {
    origin: true,
    credentials: true,
    methods: ['GET', 'POST', 'PUT', 'DELETE'],
    allowedHeaders: ['Authorization', 'X-SocketIO-SID', 'Content-Type'],
    exposedHeaders: ['X-Morvane-NextPage'],
  })

  // An empty body is no mistake, whatever type it is announced with.
  app.addContentTypeParser('application/json', { parseAs: 'string' }, (_request, body, done) => {
    try {
      done(null, body === '' ? {} : JSON.parse(body as string))
    } catch {
      // Without this status the error handler would take the mistake for a failure of the server
      // and answer 500.
      done(Object.assign(new Error('The request is no valid JSON'), { statusCode: 400 }))
    }
  })
  app.setErrorHandler((error: FastifyError & { status?: number }, _request, reply) => {
    const status = error.status ?? error.statusCode ?? 500
    if (status >= 500) console.error(error)
    return reply.status(status).send({ error: error.message })
  })
  app.setNotFoundHandler((_request, reply) => reply.status(404).send({ error: 'Not found' }))

  logRequests(app)
  if (options.testControls) testControls(app, resetData)
  signInPages(app)
  signUpPages(app)
  linkAccountPage(app)
  mediaPages(app)
  filePages(app)
  staticPages(app)
  impersonationPages(app)
  filePickerPage(app)
  outboxPage(app)
  mountRoutes(app)

  startPush(app.server)
  // Hooks of this kind run before Fastify closes the HTTP server, so push stops while the server
  // it hangs on is still there.
  app.addHook('preClose', stopPush)
  return app
}
