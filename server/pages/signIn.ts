/*
 * Serves sign-in, sign-out and the page on which a popup ends. A failed attempt renders the same
 * form again with a problem line, and a successful one goes through `welcome`, which opens the
 * session and redirects. The query string travels along in form actions and links, so `next` and
 * `flow` survive retries and the detour to sign-up. The helpers exported here also serve the
 * sign-up and impersonation pages.
 */
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import { db, type StoredUser } from '../db.ts'
import { nextAddress } from '../origins.ts'
import { people, samplePassword } from '../sample/people.ts'
import { endSession, isPassword, openSession, sessionCookie, signInBrowser, userOf } from '../sessions.ts'
import { passesSecondFactor } from '../user/twoFactor.ts'
import { findLogin, userRef } from '../user/users.ts'
import { escapeHtml, page } from './html.ts'

/**
 * The request holds only a path, so the base is there just to make it parse. The result is escaped
 * for use in an attribute.
 */
export const search = (request: FastifyRequest) => escapeHtml(new URL(request.url, 'http://localhost').search)

/**
 * Inserts `problem` as markup; callers escape any outside text in it.
 */
export const problemLine = (problem: string) =>
  problem ? `<p class="problem" role="alert">${problem}</p>` : ''

function signInForm(request: FastifyRequest, login: string, problem = '', asksForCode = false): string {
  const named = findLogin(login)
  // The password is filled in only for accounts that still have the sample one. What somebody
  // typed is never sent back.
  const hasSamplePassword = named && isPassword(named, samplePassword)
  const sample = people
    .map(({ username, about }) => {
      // Sample people who were deleted or disabled drop out of the list.
      const user = db.users.first((candidate) => candidate.username === username)
      return user && !user.is_disabled ? { ...userRef(user), about } : null
    })
    .filter((person) => person !== null)
    .map(
      ({ username, display_name, avatar, about }) => `<li>
        <button class="person" name="login" value="${escapeHtml(username)}">
          <img src="${escapeHtml(avatar)}" alt=""><span>${escapeHtml(display_name)}<small>${escapeHtml(about)}</small></span>
        </button></li>`,
    )
    .join('')
  // Both forms post to the same handler. In the second, the pressed button supplies `login` and
  // the hidden field the sample password, so one click signs in.
  return page(
    'Sign in',
    `<h1>Sign in</h1>${problemLine(problem)}
    <form method="post" action="/login${search(request)}">
      <label>E-mail or username <input name="login" value="${escapeHtml(login)}" autocomplete="username" required></label>
      <label>Password <input name="password" type="password" value="${hasSamplePassword ? escapeHtml(samplePassword) : ''}" autocomplete="current-password"${asksForCode && !hasSamplePassword ? ' autofocus' : ''} required></label>
      ${asksForCode ? '<label>Code from your authenticator, or recovery password <input name="code" autocomplete="one-time-code" autofocus required></label>' : ''}
      <button class="primary">Sign in</button>
    </form>
    <form method="post" action="/login${search(request)}">
      <input type="hidden" name="password" value="${escapeHtml(samplePassword)}">
      <h2>Or look around as</h2><ul>${sample}</ul>
    </form>
    <p class="aside">New here? <a href="/signup${search(request)}">Create an account</a></p>`,
  )
}

/** Signs in, and goes on to where the application wants to be called back. */
export function welcome(request: FastifyRequest, reply: FastifyReply, user: StoredUser): FastifyReply {
  // For `web_access_token` a newly opened session goes into the fragment, as in `/#access_token=…`
  // when there is no `next`. Browsers do not send fragments to servers.
  const { flow } = request.query as { flow?: string }
  signInBrowser(reply, user)
  const next = nextAddress(request) ?? '/'
  // The phone application takes its token from the address; it keeps no cookie.
  return reply.redirect(flow === 'web_access_token' ? `${next}#access_token=${openSession(user)}` : next)
}

export const html = (reply: FastifyReply, status: number, content: string): FastifyReply =>
  reply.status(status).type('text/html').send(content)

export function signInPages(app: FastifyInstance): void {
  app.get('/', (_request, reply) => reply.redirect('/login'))

  app.get('/login', (request, reply) =>
    html(reply, 200, signInForm(request, userOf(request)?.email ?? 'ada@example.com')),
  )
  app.post('/login', (request, reply) => {
    const {
      login = '',
      password = '',
      code = '',
    } = (request.body ?? {}) as Record<string, string | undefined>
    const user = findLogin(login)
    // One message covers an unknown login, a disabled account and a wrong password.
    if (!user || user.is_disabled || !isPassword(user, password)) {
      return html(reply, 401, signInForm(request, login, 'This address or password is not right.'))
    }
    // Reached only after the password was right. An empty code leads to the question, a wrong one
    // to an error; both show the form with its code field.
    if (!passesSecondFactor(user, code)) {
      return html(
        reply,
        401,
        signInForm(
          request,
          login,
          code ? 'This code is not right.' : 'This account also asks for a code.',
          true,
        ),
      )
    }
    return welcome(request, reply, user)
  })

  app.get('/logout', (request, reply) => {
    endSession(request)
    // The path is given so that the browser matches the cookie it is to drop.
    return reply.clearCookie(sessionCookie, { path: '/' }).redirect(nextAddress(request) ?? '/login')
  })

  // The script stands in a template literal, so backslashes are doubled: `\\d` reaches the browser
  // as `\d`. It gives its address only to the window that opened it, and only at a local origin.
  // The callback gets true when the address has no `error` parameter.
  app.get('/static/popup-callback.html', (_request, reply) =>
    html(
      reply,
      200,
      page(
        'Done',
        `<h1>Done</h1><p>You can close this window.</p>
        <script>
          // An application at another origin can't read this address, which may hold its token; it asks.
          addEventListener('message', ({ source, origin }) => {
            if (source === opener && /^https?:\\/\\/(localhost|127\\.0\\.0\\.1)(:\\d+)?$/.test(origin)) {
              source.postMessage(location.href, origin)
            }
          })
          window.opener?.morvanePopupCallback?.(!new URLSearchParams(location.search).has('error'))
        </script>`,
      ),
    ),
  )
}
