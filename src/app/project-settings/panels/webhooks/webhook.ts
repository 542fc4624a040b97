import { _ } from '@/app/common/translation'
import type { ProjectWebhook } from '@/services/records'

export type WebhookDraft = Pick<ProjectWebhook, 'url' | 'active' | 'events'> & Partial<ProjectWebhook>

export const settingsOf = ({ url, active, events }: WebhookDraft) => ({ url, active, events })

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
