/*
 * Starts a headless Firefox on a profile of its own and talks to its Marionette port directly.
 * `send` writes one command as JSON with its length in front, and `answers` cuts the incoming
 * bytes back into messages. Outside, just `ask` and `close` of `Browser` are seen.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { connect, type Socket } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect } from '@playwright/test'
import { onPath } from '../../scripts/chromium.mjs'
import { type Browser, freePort } from './browser'

/**
 * A path that isn't listed here has no command to send.
 */
const commands: Record<string, string> = {
  '/url': 'Navigate',
  '/refresh': 'Refresh',
  '/execute/sync': 'ExecuteScript',
  '/actions': 'PerformActions',
  '/screenshot': 'TakeScreenshot',
  '/window/rect': 'SetWindowRect',
}

type Answer = [type: number, id: number, failure: object | null, result: { value: never }]

/** Each comes as its length, a colon and the text. */
async function* answers(socket: Socket): AsyncGenerator<Answer, never> {
  // Kept as bytes, because the length counts bytes and a character may be split between two
  // chunks.
  let rest = Buffer.alloc(0)
  for await (const data of socket) {
    rest = Buffer.concat([rest, data as Buffer])
    // A chunk may hold several messages or part of one. Of `7:[1,2,3]4:[0` the first ends at 9 and
    // is yielded; the second would end at 6 but 4 bytes are there, so it waits.
    for (let colon = rest.indexOf(':'); colon > 0; colon = rest.indexOf(':')) {
      const end = colon + 1 + Number(rest.subarray(0, colon))
      if (rest.length < end) break
      yield JSON.parse(rest.subarray(colon + 1, end).toString()) as Answer
      rest = rest.subarray(end)
    }
  }
  throw new Error('Firefox has gone')
}

/** Takes the commands of WebDriver itself, without the driver that would listen for them. */
export async function openFirefox(): Promise<Browser> {
  const program = onPath('firefox-esr', 'firefox')
  if (!program) throw new Error('There is no firefox on the PATH')
  const port = await freePort()
  const profile = mkdtempSync(join(tmpdir(), 'firefox-'))
  const settings = { 'marionette.port': port, 'ui.prefersReducedMotion': 1 }
  const lines = Object.entries(settings).map(([name, value]) => `user_pref("${name}", ${value});`)
  writeFileSync(join(profile, 'user.js'), lines.join('\n'))
  const child = spawn(program, ['--headless', '--marionette', '--profile', profile], { stdio: 'ignore' })
  process.on('exit', () => child.kill())

  let socket!: Socket
  // Firefox needs a while to listen, and each attempt takes a new socket.
  await expect(async () => {
    socket = connect(port, '127.0.0.1')
    await once(socket, 'connect')
  }).toPass()
  const answered = answers(socket)
  // Firefox speaks first. Left unread, its greeting would be taken for the answer to the first
  // command.
  await answered.next()
  let asked = 0
  async function send(command: string, body: object): Promise<never> {
    const text = JSON.stringify([0, ++asked, `WebDriver:${command}`, body])
    socket.write(`${Buffer.byteLength(text)}:${text}`)
    // Answers are paired with commands by their order; the id isn't compared.
    const [, , failure, { value }] = (await answered.next()).value
    if (failure) throw new Error(`${command}: ${JSON.stringify(failure)}`)
    return value
  }
  await send('NewSession', {})
  const ask: Browser['ask'] = (path, body = { full: false }) => send(commands[path], body)
  async function close(): Promise<void> {
    child.kill()
    // Until it has ended, Firefox may still write to the profile.
    await once(child, 'exit')
    rmSync(profile, { recursive: true, maxRetries: 5 })
  }
  return { ask, close }
}
