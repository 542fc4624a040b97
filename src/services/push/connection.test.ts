/*
 * Runs the push client against the server's push code over a local HTTP server. Each test begins
 * with a running server and one public project, whose `push_id` is the room name `board`. Tests
 * that break the link stop the server or call `push.drop()`, then wait for what the client makes
 * of it.
 */
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { clearData, db, type StoredProject } from '../../../server/db.ts'
import { push, startPush, stopPush } from '../../../server/push.ts'
import { TarselPushConnection } from './connection'

const board = { push_id: 'board', is_public: true } as StoredProject
const ann = { id: 1, username: 'ann', display_name: 'Ann' }
const quickly = { reconnectionDelay: 10, reconnectionDelayMax: 10, randomizationFactor: 0 }

let server: Server
/**
 * With 0 the system picks a free port. The number is then kept, so a server restarted within a
 * test is found at the same address.
 */
let port = 0
const opened: TarselPushConnection[] = []

async function startServer() {
  server = createServer()
  startPush(server)
  await new Promise<void>((ready) => server.listen(port, '127.0.0.1', ready))
  port = (server.address() as AddressInfo).port
}

async function connect() {
  // No automatic connect: a later `connect(quickly)` would get the promise already under way, and
  // its options would be ignored.
  const connection = new TarselPushConnection(`http://127.0.0.1:${port}`, '', false)
  opened.push(connection)
  await connection.connect(quickly)
  return connection
}

beforeEach(async () => {
  db.projects.insert(board)
  await startServer()
})

afterEach(async () => {
  for (const connection of opened.splice(0)) connection.close()
  await stopPush()
  clearData()
  port = 0
})

test('a restarted server finds everybody in their rooms again', async () => {
  const [mine, other] = [await connect(), await connect()]
  mine.setUserInfo(ann)
  const room = await mine.join('board')
  const otherRoom = await other.join('board')
  const heard = vi.fn()
  room.on('card_updated', heard)

  const order: string[] = []
  const firstId = mine.socket!.id
  // Added after the first connect, so only the new link is recorded.
  mine.addEventListener('socketIdChanged', ({ detail }) =>
    order.push(`id ${detail.id === firstId ? 'old' : 'new'}`),
  )
  mine.addEventListener('reconnected', () => order.push('reconnected'))

  await stopPush()
  await startServer()

  await vi.waitFor(() => expect(order).toEqual(['id new', 'reconnected']))
  await vi.waitFor(() => expect(otherRoom.members[mine.socket!.id!]).toEqual(ann))
  await vi.waitFor(() => expect(Object.keys(room.members)).toHaveLength(2))
  push.toRoom(board, 'card_updated', [5])
  // Exactly one call: the listener stays on the socket across the reconnection, and joining again
  // must not add a second.
  await vi.waitFor(() => expect(heard.mock.calls).toEqual([[[5]]]))
})

test('a join whose answer is lost with the link is asked again', async () => {
  const connection = await connect()
  // Not awaited, so the link breaks while the question is open; `ask` puts it again on the next
  // connect.
  const joining = connection.join('board')
  push.drop()
  await stopPush()
  await startServer()
  expect((await joining).joined).toBe(true)
})

test('a refused room is rejected, and forgotten when the refusal comes after a reconnection', async () => {
  const connection = await connect()
  await expect(connection.join('unknown')).rejects.toThrow()

  await connection.join('board')
  clearData()
  push.drop()
  await vi.waitFor(() => expect(connection.rooms.size).toBe(0))
})

test('people who come and go are told; a room that was left is a new one when joined again', async () => {
  const [mine, other] = [await connect(), await connect()]
  const room = await mine.join('board')
  expect(await mine.join('board')).toBe(room)

  const sizes: number[] = []
  room.addEventListener('membersUpdated', () => sizes.push(Object.keys(room.members).length))
  const otherRoom = await other.join('board')
  otherRoom.leave()
  // `mine` was in before the listener was added, so the sizes start at 2, when `other` enters.
  await vi.waitFor(() => expect(sizes).toEqual([2, 1]))

  room.leave()
  expect(await mine.join('board')).not.toBe(room)
})

test('only a server that stays away for more than five attempts counts as lost', async () => {
  const connection = await connect()
  const told: (number | 'lost')[] = []
  connection.socket!.io.on('reconnect_attempt', (attempt) => told.push(attempt))
  connection.addEventListener('connectionLost', () => told.push('lost'))
  await stopPush()
  // Attempt 6 is the first above the limit of 5. `lost` precedes its number because the
  // connection's own listener was registered first. Attempts go on while this polls, hence the
  // slice.
  await vi.waitFor(() => expect(told.slice(0, 9)).toEqual([1, 2, 3, 4, 5, 'lost', 6, 'lost', 7]))
})
