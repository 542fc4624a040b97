import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { fileURLToPath } from 'node:url'
import { expect } from '@playwright/test'
import { type Browser, freePort } from './browser'

/** Debian's WebKit, on a screen of its own and as fresh as a private window. */
export async function openWebKit(): Promise<Browser> {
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
      // Without a graphics card, layers keep every core busy.
      WEBKIT_DISABLE_COMPOSITING_MODE: '1',
    },
    stdio: 'ignore',
  })
  // The browser ends with its screen.
  const close = () => void [driver, screen].map((child) => child.kill())
  process.on('exit', close)

  const ask: Browser['ask'] = async (path, body) => {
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
    session = (await ask<{ sessionId: string }>('', { capabilities: {} })).sessionId
  }).toPass()
  return { ask: (path, body) => ask(`/${session}${path}`, body), close }
}
