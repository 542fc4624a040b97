import { once } from 'node:events'
import { createServer, type AddressInfo } from 'node:net'

export interface Browser {
  /** A command of WebDriver, by its address: with a body to do something, without one for what there is. */
  ask: <Answer>(path: string, body?: object) => Promise<Answer>
  close: () => void | Promise<void>
}

export async function freePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  server.close()
  await once(server, 'close')
  return port
}
