/*
 * Starts the local server from the command line: options are read, the app is created, and
 * createCardsWhenDue() runs once it listens. With --missing it lists unanswered routes and exits
 * before a port is opened.
 */
import { parseArgs } from 'node:util'
import { createServer } from './app.ts'
import { createCardsWhenDue } from './projects/dueCards.ts'
import { missingRoutes } from './routes.ts'

const { values: options } = parseArgs({
  options: {
    'test-controls': { type: 'boolean', default: false },
    missing: { type: 'boolean', default: false },
  },
})

if (options.missing) {
  const missing = missingRoutes()
  console.log(missing.join('\n') || 'Every route that the client uses is answered.')
  process.exit(0)
}

const port = Number(process.env.MORVANE_SERVER_PORT ?? 4100)
const app = await createServer({ testControls: options['test-controls'] })
try {
  const address = await app.listen({ host: '127.0.0.1', port })
  createCardsWhenDue()
  console.log(`The local Morvane server listens on ${address}`)
} catch (error) {
  // A taken port gets the short message; other failures are thrown on as they are.
  if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error
  console.error(`Port ${port} is taken. Choose another with MORVANE_SERVER_PORT.`)
  process.exit(1)
}
