/*
 * Makes the draft of a new webhook and the request that creates it. A draft starts with every
 * event family selected. `creationOf` cuts it down with `settingsOf` and uses the same three
 * settings twice: to send them, and to describe to `foundIn` the webhook to look for.
 */
import { foundIn, sendOnce } from '@/app/common/records/sendOnce'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Send } from '@/services/apiTypes'
import type { ProjectWebhook } from '@/services/records'

export type WebhookDraft = Pick<ProjectWebhook, 'url' | 'active' | 'events'> & Partial<ProjectWebhook>

export const settingsOf = ({ url, active, events }: WebhookDraft) => ({ url, active, events })

/**
 * The keys end up in a draft's `events` and are sent; the names are translated at each call.
 */
export const eventFamilies = () => ({
  'card_*': _('Cards'),
  'model_*': _('Card types'),
  'request_*': _('Requests'),
  'view_*': _('Views'),
  'project_*': _('Workspaces'),
  'recurring_*': _('Recurring cards'),
  'group_*': _('Groups'),
  'comment_*': _('Comments'),
  'log_*': _('Logs'),
})

export const newWebhook = (): WebhookDraft => ({
  url: '',
  active: true,
  events: Object.keys(eventFamilies()),
})

export function creationOf(
  webhook: WebhookDraft,
  project_id: number,
  known: readonly ProjectWebhook[],
): Send {
  const { create_webhook, list_webhooks } = services.project_webhooksService
  const settings = { ...settingsOf(webhook), project_id }
  return sendOnce(create_webhook.prepare(settings).post, {
    makes: 'webhook',
    of: project_id,
    known,
    find: foundIn<ProjectWebhook>(list_webhooks(project_id).get, settingsOf(webhook)),
  })
}
