/*
 * Answers requests to list, create, change and delete the webhooks of one project. Each handler
 * passes the project check first, and those that name a single webhook also check that it belongs
 * to that project, so nothing is stored or removed before both hold.
 */
import type { ProjectWebhook } from '../../src/services/records.ts'
import type { Call } from '../call.ts'
import { db } from '../db.ts'
import { badRequest, forbidden, Refusal } from '../refusal.ts'
import { route } from '../routes.ts'
import { projectAllowing } from './answers.ts'

/** The id of the project. Addresses of webhooks are secrets: reading them takes the same right as changing them. */
function managedProject(call: Call): number {
  const project = projectAllowing(call, 'OPTIONS')
  if (project.is_archived && call.request.method !== 'GET') throw forbidden('This workspace is archived')
  return project.id
}

function webhookIn(call: Call): ProjectWebhook {
  const projectId = managedProject(call)
  const webhook = db.webhooks.need(call.number('webhook_id'))
  if (webhook.project_id !== projectId) throw new Refusal(404, 'There is no such webhook')
  return webhook
}

function settingsIn(call: Call) {
  const url = call.text('url')
  // Both tests are needed: a mailto: address parses as a URL but fails the pattern, while a bare
  // "https:" fits the pattern but does not parse.
  if (!/^https?:/i.test(url) || !URL.canParse(url)) throw badRequest('A webhook needs a web address')
  return { url, active: call.flag('active'), events: call.list('events').map(String) }
}

export const addWebhook = (
  webhook: Pick<ProjectWebhook, 'project_id' | 'url' | 'active' | 'events'> & Partial<ProjectWebhook>,
) => db.webhooks.insert({ card_object_only: false, card_object_only_as_array: false, ...webhook })

route('project_webhooks.list_webhooks', 'GET', (call) => {
  const projectId = managedProject(call)
  return db.webhooks.where(({ project_id }) => project_id === projectId)
})

route('project_webhooks.create_webhook', 'POST', (call) =>
  addWebhook({ project_id: managedProject(call), ...settingsIn(call) }),
)

// The stored webhook is edited in place. Its new settings are read before anything is assigned, so
// a bad address leaves it as it was.
route('project_webhooks.update_webhook', 'PUT', (call) => Object.assign(webhookIn(call), settingsIn(call)))

route('project_webhooks.delete_webhook', 'DELETE', (call) => void db.webhooks.delete(webhookIn(call).id))
