/*
 * Runs the local server as a child process and Vite in this one, and ties their lives together: a
 * signal or the server's own end leads to `end`, which stops both. Ports are checked before
 * anything is installed or started, and the address is printed once both sides answer.
 */
import { spawn } from 'node:child_process'
import { createServer } from 'node:net'
import { chdir } from 'node:process'
import { fileURLToPath } from 'node:url'
import { installPackages } from './install.mjs'

chdir(fileURLToPath(new URL('..', import.meta.url)))

const port = Number(process.env.PORT ?? 4000)
const serverPort = Number(process.env.MORVANE_SERVER_PORT ?? 4100)

/** @param {number} port */
const isFree = (port) =>
  new Promise((resolve) => {
    const probe = createServer()
    probe.once('error', () => resolve(false))
    // The probe is closed before the answer is given, so it doesn't hold the port itself.
    probe.listen(port, '127.0.0.1', () => probe.close(() => resolve(true)))
  })

for (const [name, value] of Object.entries({ PORT: port, MORVANE_SERVER_PORT: serverPort })) {
  if (await isFree(value)) continue
  console.error(`Port ${value} is taken. Choose another: ${name}=${value + 1} npm start`)
  process.exit(1)
}

installPackages()

// Has to be set before `spawn`, which hands the environment to the child.
process.env.MORVANE_SERVER_PORT = String(serverPort)
const server = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts', '--test-controls'], {
  stdio: ['ignore', 'ignore', 'inherit'],
})
const { createServer: createVite } = await import('vite')
const vite = await createVite({ server: { port }, logLevel: 'warn' })

let ending = false
/** @param {number} code */
async function end(code) {
  // Killing the server sets off its `exit` handler, which calls this again; the first call's exit
  // code stands.
  if (ending) return
  ending = true
  server.kill()
  await vite.close()
  process.exit(code)
}
process.on('SIGINT', () => void end(0))
process.on('SIGTERM', () => void end(0))
server.on('exit', (code) => {
  if (!ending) console.error('The local server has ended.')
  void end(code ?? 1)
})

await vite.listen()
await answers(`http://127.0.0.1:${serverPort}/api/1.0/config`)
console.log(`
  Morvane runs at   http://localhost:${port}
  Sign in as        ada@example.com, password "morvane"

  Ctrl+C ends it.
`)

/** @param {string} url */
async function answers(url) {
  for (;;) {
    try {
      // Any response counts, even an error status, as `fetch` rejects only when none comes. If the
      // server dies meanwhile, its `exit` handler ends this loop with the process.
      await fetch(url)
      return
    } catch {
      await new Promise((resolve) => setTimeout(resolve, 50))
    }
  }
}
