/*
 * Turns a template into an e-mail and stores it in db.sentEmails. sendEmail() checks the recipient
 * and the allowance, then render() replaces each marker in subject and body by a value of the
 * card. A failed check or an unknown marker throws before the insert, so no half-made e-mail is
 * stored. The names that render() accepts come from markersOf(), which also answers the request
 * for a workspace's markers.
 */
import type { TemplateMarker } from '../../src/services/records.ts'
import { projectFields } from '../cards/rules/fields.ts'
import { valuesOf } from '../cards/rules/queries.ts'
import { db, now, type StoredCard, type StoredEmailTemplate, type StoredProject } from '../db.ts'
import { ownedBy } from '../ownedBy.ts'
import { badRequest, forbidden } from '../refusal.ts'
import { config } from '../user/config.ts'
import { textsOf } from '../vql/values.ts'

const day = 24 * 60 * 60

export function demandAddress(address: string): void {
  if (!/^\S+@\S+$/.test(address)) throw badRequest(`“${address}” is no e-mail address`)
}

export function markersOf(project: StoredProject): TemplateMarker[] {
  // The set removes repeated field names, and flatMap() drops fields without a name.
  const names = new Set(projectFields(project).flatMap(({ name }) => name || []))
  return [['Title', 'title'], ...[...names].map((name): TemplateMarker => [name, name])]
}

/** What a marker stands for. Without a card, as in a test, that is its label. */
function valueOf([label, marker]: TemplateMarker, card?: StoredCard): string {
  if (!card) return `(${label})`
  if (marker === 'title') return card.title
  const field = valuesOf(card).find(({ name }) => name === marker)
  return field ? textsOf(field).join(', ') : ''
}

function render(template: StoredEmailTemplate, card?: StoredCard) {
  const markers = markersOf(db.projects.need(template.project_id))
  const fill = (text: string) =>
    text.replace(/\{\{([^{}\n]+)\}\}/g, (written, name: string) => {
      const marker = markers.find(([, known]) => known === name)
      if (marker) return valueOf(marker, card)
      // The message stays on the stored template after the throw, until the next render() deletes
      // it.
      template.render_error = `There is no field for ${written}`
      throw badRequest(template.render_error)
    })
  delete template.render_error
  return { subject: fill(template.subject), body: fill(template.body) }
}

function demandAllowance({ owner }: StoredProject): void {
  const limit = config.max_email_template_send_per_day as number | null | undefined
  const today = db.sentEmails.where(({ project_id, sent_at }) => {
    const other = db.projects.get(project_id)
    return !!other && ownedBy(owner)(other) && sent_at > now() - day
  })
  // The window slides over the last 24 hours and covers the workspaces of the same owner together.
  // With a limit of 2, a third e-mail is refused until one of the two is a day old; 0 refuses
  // every e-mail, and null or undefined sets no limit.
  if (today.length >= (limit ?? Infinity)) throw forbidden('No more e-mails can be sent today')
}

/** Nothing leaves this machine: the e-mail can be read at "/outbox". */
export function sendEmail(template: StoredEmailTemplate, to: string, card?: StoredCard): void {
  const project = db.projects.need(template.project_id)
  demandAddress(to)
  demandAllowance(project)
  const connection = db.smtpConnections.first(({ project_id }) => project_id === project.id)?.connection
  const team = project.owner.type === 'org' ? db.orgs.need(project.owner.id).name : project.title
  db.sentEmails.insert({
    ...render(template, card),
    project_id: project.id,
    sent_at: now(),
    to,
    from: `${template.sender || team} <${connection?.default_sender || (config.emailing_sender as string)}>`,
    reply_to: template.reply_to,
    attachments: template.attachments.map(({ file }) => file),
  })
}
