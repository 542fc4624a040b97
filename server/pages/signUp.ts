/*
 * Creates accounts, either from the form or in one step for a demo. Both ways can copy a template
 * for the new user, and both sign the browser in at the end. Refusals thrown by the checks become
 * a message for the person, while other errors pass through. The form shows its page again with
 * that message; the demo answers in JSON.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify'
import { db } from '../db.ts'
import { createOrg } from '../organizations/organizations.ts'
import { copyProject } from '../projects/copy.ts'
import { canCopyProject } from '../projects/templateLibrary.ts'
import { badRequest, Refusal } from '../refusal.ts'
import { signInBrowser } from '../sessions.ts'
import { checkedLogin, checkedPassword } from '../user/credentials.ts'
import { acceptInvitations } from '../user/invitations.ts'
import { createUser, findLogin } from '../user/users.ts'
import { escapeHtml, page } from './html.ts'
import { html, problemLine, search, welcome } from './signIn.ts'

type Typed = Partial<Record<'username' | 'email' | 'password', string>>

/** The workspace of which the new user wants a copy. */
function wishedFor(request: FastifyRequest) {
  // A missing parameter becomes NaN, which is no project's id, so the result is undefined and
  // sign-up goes on without a copy.
  const project = db.projects.get(
    Number((request.query as { create_project_from?: string }).create_project_from),
  )
  // Asked with null for the user because nobody is signed in yet: the project must be open to
  // copying by anyone.
  return project && canCopyProject(null, project) ? project : undefined
}

/**
 * After a refusal the username and e-mail are filled in again, the password is not.
 */
function signUpForm(request: FastifyRequest, { username = '', email = '' }: Typed = {}, problem = '') {
  const template = wishedFor(request)
  return page(
    'Create an account',
    `<h1>Create an account</h1>${problemLine(problem)}
    ${template ? `<p>Your own copy of <strong>${escapeHtml(template.title)}</strong> will be waiting for you.</p>` : ''}
    <form method="post" action="/signup${search(request)}">
      <label>Username <input name="username" value="${escapeHtml(username)}" autocomplete="username" autocapitalize="off" autofocus required></label>
      <label>E-mail <input name="email" value="${escapeHtml(email)}" type="email" autocomplete="email" required></label>
      <label>Password <input name="password" type="password" autocomplete="new-password" required></label>
      <button class="primary">Create account</button>
    </form>
    <p class="aside">Already a member? <a href="/login${search(request)}">Sign in</a></p>`,
  )
}

type DemoFields = Partial<Record<'email' | 'create_org' | 'create_project_from', string>>

/** The wanted name or, when it is taken, that name with a number. */
function freeName(wanted: string, isTaken: (name: string) => unknown): string {
  // Numbers start at 2: with "ada" and "ada2" taken, the result is "ada3".
  let name = wanted
  for (let number = 2; isTaken(name); number++) name = `${wanted}${number}`
  return name
}

/** An account, an organisation and a copy of a template, all from one address. */
function signUpForDemo({ email = '', create_org = '', create_project_from }: DemoFields) {
  // Template and team name are checked before the user is created, so refusing either leaves no
  // account behind. Unlike the form, the demo insists on a template.
  const template = db.projects.get(Number(create_project_from))
  if (!template || !canCopyProject(null, template)) throw badRequest('There is no such template')
  if (!create_org.trim()) throw badRequest('A team needs a name')
  // The username comes from the part before the @, numbered if taken; the account starts without a
  // password.
  const user = createUser({
    email: checkedLogin('email', email),
    username: freeName(email.split('@')[0], findLogin),
    password: null,
    onboarded: ['user'],
  })
  // Ignores case just as `createOrg` does, so the name found here is not refused there as a
  // duplicate.
  const isOrg = (name: string) => db.orgs.first((org) => org.name.toLowerCase() === name.toLowerCase())
  const { id } = createOrg(user, freeName(create_org.trim(), isOrg))
  const copy = copyProject(template, { owner: { type: 'org', id }, team_id: null, withCards: true }, user)
  return { user, copy }
}

export function signUpPages(app: FastifyInstance): void {
  app.post<{ Body?: DemoFields }>('/signup/demo', (request, reply) => {
    try {
      const { user, copy } = signUpForDemo(request.body ?? {})
      signInBrowser(reply, user)
      return { success: true, redirect_url: `/#/p/${copy.slug}` }
    } catch (error) {
      // A refusal is reported in the body, with the status left as it is, so callers have to read
      // `success`.
      if (!(error instanceof Refusal)) throw error
      return { success: false, error: error.message }
    }
  })
  app.get('/signup', (request, reply) => html(reply, 200, signUpForm(request)))
  app.post<{ Body?: Typed }>('/signup', (request, reply) => {
    const { username = '', email = '', password = '' } = request.body ?? {}
    try {
      // The three checks run in this order before `createUser` is called, so the first one to fail
      // is the one reported and no account is made.
      const user = createUser({
        username: checkedLogin('username', username),
        email: checkedLogin('email', email),
        password: checkedPassword(password),
      })
      acceptInvitations(user)
      // The wish is read from the query, which the form carried along in its action.
      const template = wishedFor(request)
      if (template)
        copyProject(template, { owner: { type: 'user', id: user.id }, team_id: null, withCards: true }, user)
      return welcome(request, reply, user)
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      // `problemLine` inserts markup, so the message is escaped here.
      return html(reply, 400, signUpForm(request, request.body, escapeHtml(error.message)))
    }
  })
}
