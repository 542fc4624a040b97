import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { createServer, type AddressInfo } from 'node:net'
import { fileURLToPath } from 'node:url'
import { expect } from '@playwright/test'

/** Asks the browser by its driver: with a body to do something, without one for what it has. */
export type Ask = <Answer>(path: string, body?: object) => Promise<Answer>

async function freePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  server.close()
  await once(server, 'close')
  return port
}

/** Debian's WebKit, on a screen of its own and as fresh as a private window. */
export async function openWebKit(): Promise<{ ask: Ask; close: () => void }> {
  const screen = spawn('Xvfb', ['-displayfd', '1', '-screen', '0', '1280x900x24', '-nolisten', 'tcp'], {
    stdio: ['ignore', 'pipe', 'ignore'],
  })
  const [display] = (await once(screen.stdout, 'data')) as [Buffer]
  const port = await freePort()
  const driver = spawn('WebKitWebDriver', [`--port=${port}`], {
    env: {
      ...process.env,
      DISPLAY: `:${display.toString().trim()}`,
      // Nothing moves there, and no scroll bar covers what stands at an edge.
      XDG_CONFIG_HOME: fileURLToPath(new URL('settings', import.meta.url)),
    },
    stdio: 'ignore',
  })
  // The browser ends with its screen.
  const close = () => void [driver, screen].map((child) => child.kill())
  process.on('exit', close)

  const ask: Ask = async (path, body) => {
    const answer = await fetch(`http://127.0.0.1:${port}/session${path}`, {
      method: body ? 'POST' : 'GET',
      body: JSON.stringify(body),
    })
    const { value } = (await answer.json()) as { value: never }
    if (!answer.ok) throw new Error(`${path}: ${JSON.stringify(value)}`)
    return value
  }
  let session = ''
  await expect(async () => {
    session = (await ask<{ sessionId: string }>('', { capabilities: JSON.parse(process.env.CAPS ?? '{}') })).sessionId
  }).toPass()
  const inSession: Ask = (path, body) => ask(`/${session}${path}`, body)
  // Its bar is 38 px high.
  await inSession('/window/rect', { width: 1280, height: 838 })
  return { ask: inSession, close }
}
