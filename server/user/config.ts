import { db } from '../db.ts'
import { publicHost } from '../origins.ts'
import { forbidden } from '../refusal.ts'
import { openRoute, route } from '../routes.ts'
import { sessionOf } from '../sessions.ts'

/** What the server tells about itself; the test controls change it. */
export const config: Record<string, unknown> = {
  version: '3.4.0',
  theme_color: null,
  support_email: 'support@example.com',
  email_inbound_domain: 'in.example.com',
  max_invites_at_once: 20,
  has_approved_domains: true,
  enable_2fa: true,
  user_can_reset_password: true,
  user_can_delete_account: true,
}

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

/** What the administration may offer: this server keeps no log, and people sign up by themselves. */
route('admin.get_admin_config', 'GET', ({ user }) => {
  if (!user.is_morvane_admin) throw forbidden()
  return { has_logs: false, can_add_new_users: false }
})
