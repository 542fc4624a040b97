/*
 * Keeps the server's settings in one object that can change while it runs, and answers them,
 * together with the terms, to clients. Other modules read the object when a request comes in, so a
 * change counts from the next request on.
 */
import { db } from '../db.ts'
import { publicHost } from '../origins.ts'
import { openRoute } from '../routes.ts'
import { sessionOf } from '../sessions.ts'

/** What the server tells about itself; the test controls change it. */
export const config: Record<string, unknown> = {
  version: '3.4.0',
  theme_color: null,
  support_email: 'support@example.com',
  email_inbound_domain: 'in.example.com',
  emailing_sender: 'notifications@example.com',
  max_email_template_send_per_day: 200,
  help_site_url: 'https://help.morvane.example.com',
  privacy_url: 'https://example.com/privacy',
  data_processing_agreement_url: 'https://example.com/data-processing',
  max_invites_at_once: 20,
  has_approved_domains: true,
  enable_2fa: true,
  user_can_reset_password: true,
  user_can_delete_account: true,
  onboarding_tour_enabled: true,
  template_library_featured_tag: 'Featured',
}

// The computed fields come after the spread and so win over settings of the same name. When no
// impersonating user is found, impersonating_from is undefined and JSON leaves it out.
openRoute('config.get_config', 'GET', ({ request }) => ({
  ...config,
  impersonating_from: db.users.get(sessionOf(request)?.impersonatedBy)?.username,
  // The push channel is reached directly: it needs no cookie.
  socketio_url: `http://127.0.0.1:${request.socket.localPort}`,
  server_name: publicHost(request),
}))

openRoute('config.get_terms', 'GET', () => ({
  content: 'Be kind to each other, and keep your password to yourself.',
  url: 'https://example.com/terms',
}))
