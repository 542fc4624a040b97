/*
 * Gives the support workspace a helpdesk integration in a state of error, two webhooks, one of
 * them switched off, and a template for emails. All of it hangs on the id of that workspace.
 */
import { db } from '../db.ts'
import { addIntegration } from '../organizations/integrations.ts'
import { addWebhook } from '../projects/webhooks.ts'
import { daysAgo } from './days.ts'
import type { Sample } from './index.ts'

/** What ties the support desk to other services. */
export function addConnections({ orgs, projects }: Sample): void {
  const project_id = projects.support.id
  const helpdesk = addIntegration(orgs.acme.id, 'helpdesk', false)
  helpdesk.error = 'The helpdesk no longer accepts our key.'
  // The integration itself belongs to the organization; this record connects it to the workspace
  // by id, so it can only follow the other.
  db.projectIntegrations.insert({ project_id, instance_id: helpdesk.id, options: { queue: 'Customers' } })

  addWebhook({
    project_id,
    url: 'https://status.example.com/hooks/support',
    active: true,
    events: ['card_*', 'comment_*'],
    last_called_at: daysAgo(1),
    last_call_response_code: 200,
    last_call_response_body: '{"received": true}',
  })
  // Has no last call, unlike the active one above.
  addWebhook({ project_id, url: 'https://billing.example.com/hours', active: false, events: ['log_*'] })

  db.emailTemplates.insert({
    project_id,
    name: 'Ticket solved',
    subject: 'Solved: {{title}}',
    sender: 'Acme support',
    reply_to: 'support@example.com',
    body: 'Hello,\n\nwe have solved **{{title}}**. If anything is still wrong, just reply to this email.',
    attachments: [],
  })
}
