/*
 * Answers the requests that keep a workspace's e-mail templates and its SMTP connection. Creating,
 * updating, deleting or trying out a template goes through changeable(), which refuses an archived
 * workspace. Texts are checked before uploads are stored, so a refused text leaves no files
 * behind. Test e-mails are handed to sendEmail(), which fills in the markers and records the
 * result.
 */
import type { EmailTemplate } from '../../src/services/records.ts'
import type { Call } from '../call.ts'
import { db, type StoredEmailTemplate, type StoredProject } from '../db.ts'
import { storeFile } from '../files/files.ts'
import { projectAllowing, projectIn } from '../projects/answers.ts'
import { badRequest, forbidden, Refusal } from '../refusal.ts'
import { route } from '../routes.ts'
import { demandAddress, markersOf, sendEmail } from './sendEmail.ts'

const managed = (call: Call) => projectAllowing(call, 'MANAGE_EMAIL_TEMPLATES')

function changeable(call: Call): StoredProject {
  const project = managed(call)
  if (project.is_archived) throw forbidden('This workspace is archived')
  return project
}

function templateIn(call: Call): StoredEmailTemplate {
  const project = changeable(call)
  const template = db.emailTemplates.need(call.number('email_template_id'))
  // Templates are looked up by id across workspaces, so the right to manage one workspace must not
  // reach a template of another.
  if (template.project_id !== project.id) throw new Refusal(404, 'There is no such e-mail template')
  return template
}

function textsIn(call: Call) {
  const [name, subject, sender, reply_to, body] = ['name', 'subject', 'sender', 'reply_to', 'body'].map(
    (key) => call.optionalText(key) ?? '',
  )
  // trim() serves the check alone: a name of blanks is refused, while one with blanks around it is
  // stored as typed.
  if (!name.trim() || !subject.trim()) throw badRequest('A template needs a name and a subject')
  if (reply_to) demandAddress(reply_to)
  return { name, subject, sender, reply_to, body }
}

const attachmentsIn = ({ files }: Call) =>
  files.map((upload) => storeFile(upload, null)).map((file) => ({ id: file.id, file }))

const answer = ({ project_id: _, ...template }: StoredEmailTemplate): EmailTemplate => template

/** Whoever sets up an automation chooses among them. */
route('emailing_templates.list_email_templates', 'GET', (call) => {
  const project = projectIn(call)
  return db.emailTemplates.where(({ project_id }) => project_id === project.id).map(answer)
})

route('emailing_templates.create_email_template', 'POST', (call) =>
  answer(
    db.emailTemplates.insert({
      project_id: changeable(call).id,
      ...textsIn(call),
      attachments: attachmentsIn(call),
    }),
  ),
)

route('emailing_templates.update_email_template', 'PUT', (call) => {
  const template = templateIn(call)
  const removed = call.ids('delete_attachments')
  const kept = template.attachments.filter(({ id }) => !removed.includes(id))
  // The arguments are worked out before Object.assign() writes anything, so a bad text leaves the
  // template as it was. With attachments 4 and 7 stored, 4 in delete_attachments and one upload,
  // the template ends up with 7 followed by the new file.
  return answer(Object.assign(template, textsIn(call), { attachments: [...kept, ...attachmentsIn(call)] }))
})

route('emailing_templates.delete_email_template', 'DELETE', (call) =>
  db.emailTemplates.delete(templateIn(call).id),
)

route('emailing_templates.send_test_email', 'POST', (call) =>
  sendEmail(templateIn(call), call.text('recipient')),
)

route('emailing_templates.list_template_markers', 'GET', (call) => markersOf(managed(call)))

route('emailing_templates.get_smtp_connection', 'GET', (call) => {
  const project = managed(call)
  return db.smtpConnections.first(({ project_id }) => project_id === project.id)?.connection
})

function connectionIn(call: Call) {
  const server = call.optionalText('server')
  // No server means no connection: the caller then just removes the stored one, and the other
  // settings are not read.
  if (!server) return null
  const port = call.number('port')
  if (!Number.isInteger(port) || port < 1 || port > 65535) throw badRequest('There is no such port')
  const [username, password, default_sender] = ['username', 'password', 'default_sender'].map((key) =>
    call.optionalText(key),
  )
  if (default_sender) demandAddress(default_sender)
  return { server, port, username, password, use_tls: call.flag('use_tls'), default_sender }
}

route('emailing_templates.configure_smtp_connection', 'POST', (call) => {
  const project = managed(call)
  const connection = connectionIn(call)
  // The new settings are read and checked before this, so a bad port leaves the old connection in
  // place. Deleting first keeps one row at most for a workspace, which the lookups with first()
  // rely on.
  db.smtpConnections.deleteWhere(({ project_id }) => project_id === project.id)
  if (connection) db.smtpConnections.insert({ project_id: project.id, connection })
})
