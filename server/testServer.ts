import type { AddressInfo } from 'node:net'
import type { FastifyInstance } from 'fastify'
import { io, type Socket } from 'socket.io-client'
import { afterAll, afterEach, beforeAll } from 'vitest'
import { createServer } from './app.ts'

/** A server on a port of its own for the tests of the file that imports this, with fresh data for each of them. */
let app: FastifyInstance
export let url: string
const sockets: Socket[] = []

beforeAll(async () => {
  app = await createServer({ testControls: true })
  await app.listen({ host: '127.0.0.1', port: 0 })
  url = `http://127.0.0.1:${(app.server.address() as AddressInfo).port}`
})
afterEach(async () => {
  for (const socket of sockets.splice(0)) socket.close()
  await post('/test/reset')
})
afterAll(() => app.close())

export const post = (path: string, body: unknown = {}) =>
  fetch(url + path, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
  })

interface Options {
  method?: string
  body?: unknown
  sid?: string
}

/** Signed in by a token, as the phone application is. */
export async function as(user: string) {
  const { token } = (await (await post('/test/token', { user })).json()) as { token: string }
  return async (path: string, { method = 'GET', body, sid = '' }: Options = {}) => {
    const isForm = body instanceof FormData
    const response = await fetch(`${url}/api/1.0${path}`, {
      method,
      headers: {
        Authorization: `Bearer ${token}`,
        'X-SocketIO-SID': sid,
        ...(!isForm && { 'Content-Type': 'application/json' }),
      },
      body: isForm || body === undefined ? body : JSON.stringify(body),
    })
    const data = (await response.json()) as unknown
    return { status: response.status, headers: response.headers, data }
  }
}

/** The file that a long job makes. */
export async function exportAs(user: string, path: string, body: object): Promise<Response> {
  const call = await as(user)
  const job = await call(path, { method: 'POST', body })
  const progress = `/async/${(job.data as { async_id: number }).async_id}`
  await call(progress)
  const { data } = (await call(progress)).data as { data: string }
  return fetch(new URL(new URL(data, url).pathname, url))
}

export interface Room {
  socket: Socket
  /** The next event of the project's room. */
  next: (event: string) => Promise<unknown>
}

/** A push connection; without a token, that of a visitor. */
export async function connect(token = ''): Promise<Socket> {
  const socket = io(url, { query: { token }, forceNew: true, transports: ['websocket'] })
  sockets.push(socket)
  await new Promise<void>((resolve) => socket.on('connect', resolve))
  return socket
}

/** Somebody who has the project open. */
export async function join(user: string, project: string | number): Promise<Room> {
  const call = await as(user)
  const { socketio_token } = (await call('/me')).data as { socketio_token: string }
  const { push_id } = (await call(`/projects/${project}`)).data as { push_id: string }
  const socket = await connect(socketio_token)
  await socket.emitWithAck('join', { room: push_id })
  return {
    socket,
    next: (event) => new Promise((resolve) => socket.once(`${push_id}:${event}`, resolve)),
  }
}
