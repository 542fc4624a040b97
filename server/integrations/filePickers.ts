/*
 * Answers the file pickers with generated keys and a closing page: the access token is generated
 * when the user has a linked Google account, the API key for each request.
 */
import type { FastifyInstance } from 'fastify'
import { secretKey } from '../db.ts'
import { page } from '../pages/html.ts'
import { route } from '../routes.ts'

/** Google knows neither of them: a real picker turns them down. */
route('google_integration.get_tokens', 'GET', ({ user }) => ({
  access_token: user.third_party_accounts.some(({ provider }) => provider === 'google') ? secretKey() : '',
  api_key: secretKey(),
}))

export function filePickerPage(app: FastifyInstance): void {
  app.get('/login/office365/filepicker', (_request, reply) =>
    reply.type('text/html').send(page('OneDrive', '<h1>You can close this window</h1>')),
  )
}
