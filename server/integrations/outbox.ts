/*
 * Shows the recorded e-mails as one HTML page. The signed-in user is looked up, the e-mails are
 * narrowed to workspaces where that user may manage templates, and show() turns each into an
 * article; somebody not signed in goes to the login page.
 */
import type { FastifyInstance } from 'fastify'
import MarkdownIt from 'markdown-it'
import { db, type SentEmail } from '../db.ts'
import { escapeHtml, page } from '../pages/html.ts'
import { may } from '../rights.ts'
import { userOf } from '../sessions.ts'

/**
 * The html option of markdown-it is off by default, so tags typed in a body appear as text. show()
 * relies on that, as it does not escape the body itself.
 */
const markdown = new MarkdownIt({ breaks: true })

function show({ subject, from, to, reply_to, body, attachments }: SentEmail): string {
  const head = Object.entries({ From: from, To: to, 'Reply to': reply_to }).flatMap(([name, value]) =>
    value ? `${name}: ${escapeHtml(value)}` : [],
  )
  const files = attachments.map(
    ({ name, url }) => `<p><a href="${escapeHtml(url)}">${escapeHtml(name)}</a></p>`,
  )
  return `<article><hr><h3>${escapeHtml(subject)}</h3><p><small>${head.join('<br>')}</small></p>
    ${markdown.render(body)}${files.join('')}</article>`
}

/** The e-mails that the templates of the user's workspaces would have sent, the newest first. */
export function outboxPage(app: FastifyInstance): void {
  app.get('/outbox', (request, reply) => {
    const user = userOf(request)
    if (!user) return reply.redirect('/login?next=/outbox')
    const emails = db.sentEmails.where(({ project_id }) => {
      const project = db.projects.get(project_id)
      // An e-mail whose workspace no longer exists is left out, as there is nothing to check the
      // user's rights against.
      return !!project && may(user, project, 'project', 'MANAGE_EMAIL_TEMPLATES')
    })
    const list = emails.reverse().map(show).join('') || '<p>No e-mail has been sent yet.</p>'
    return reply.type('text/html').send(page('Outbox', `<h1>Outbox</h1>${list}`))
  })
}
