import type { IncomingMessage, Server as HttpServer } from 'node:http'
import { Server, type Socket } from 'socket.io'
import { db, type StoredUser } from './db.ts'
import { canOpenProject } from './rights.ts'
import { isLocalOrigin, isLocalRequest } from './origins.ts'

interface Connection {
  user: StoredUser | null
  info: unknown
}

let io: Server | undefined
const connections = new WeakMap<Socket, Connection>()

/** Every connection of one person, whatever project it looks at. */
const personalRoom = (userId: number) => `user:${userId}`

export const push = {
  /** Tells everybody in the project's room, except the connection that made the change. */
  toRoom(project: { push_id: string }, event: string, data?: unknown, exceptSid?: string): void {
    if (push.silent) return
    expelStrangers(project.push_id)
    const room = io?.to(project.push_id)
    const others = exceptSid ? room?.except(exceptSid) : room
    others?.emit(`${project.push_id}:${event}`, data)
  },

  toUser(user: number | { id: number }, event: string, data?: unknown, exceptSid?: string): void {
    if (push.silent) return
    const room = io?.to(personalRoom(typeof user === 'number' ? user : user.id))
    room?.except(exceptSid ?? []).emit(event, data)
  },

  /** Tells everybody in the project's room but one person. */
  toRoomWithout(userId: number, project: { push_id: string }, event: string, data?: unknown): void {
    push.toRoom(project, event, data, personalRoom(userId))
  },

  /** Cuts connections: of one user, or all. They may come back. */
  drop(userId?: number): void {
    for (const socket of io?.sockets.sockets.values() ?? []) {
      if (userId === undefined || connections.get(socket)?.user?.id === userId) socket.conn.close()
    }
  },

  /** While true, no connection is accepted. */
  refusing: false,
  /** While true, connections stay and hear nothing, like those of a device that has changed its network. */
  silent: false,
}

function membersOf(room: string): Record<string, unknown> {
  const members: Record<string, unknown> = {}
  for (const sid of io?.sockets.adapter.rooms.get(room) ?? []) {
    const socket = io?.sockets.sockets.get(sid)
    if (socket) members[sid] = connections.get(socket)?.info
  }
  return members
}

/** Rooms are named by projects; who may open the project may listen. */
function mayJoin(user: StoredUser | null, room: string): boolean {
  const project = db.projects.first(({ push_id }) => push_id === room)
  return project !== undefined && canOpenProject(user, project)
}

/** Who could open the project on coming in may have been removed from it since. */
function expelStrangers(room: string): void {
  for (const sid of io?.sockets.adapter.rooms.get(room) ?? []) {
    const socket = io?.sockets.sockets.get(sid)
    if (!socket || mayJoin(connections.get(socket)?.user ?? null, room)) continue
    void socket.leave(room)
    tellLeft(socket, room)
  }
}

const tellLeft = (socket: Socket, room: string) => socket.to(room).emit(`${room}:left`, socket.id)

type Ack = ((answer: unknown) => void) | undefined

/** What the others know of a connection until it says where it is. */
const infoOf = (user: StoredUser | null) =>
  user ? { id: user.id, username: user.username, display_name: user.display_name } : { guest: true }

function serve(socket: Socket): void {
  const token = socket.handshake.query.token
  const user = db.users.first((candidate) => candidate.socketio_token === token) ?? null
  const connection: Connection = { user, info: infoOf(user) }
  connections.set(socket, connection)
  if (user) void socket.join(personalRoom(user.id))

  const joined = () => [...socket.rooms].filter((room) => room !== socket.id && !room.startsWith('user:'))

  socket.on('set', (info: unknown) => {
    connection.info = info
    for (const room of joined()) socket.to(room).emit(`${room}:joined`, { sid: socket.id, info })
  })
  socket.on('get', (ack: Ack) => ack?.(connection.info))
  socket.on('join', async ({ room }: { room: string }, ack: Ack) => {
    if (!mayJoin(user, room)) return ack?.(null)
    await socket.join(room)
    socket.to(room).emit(`${room}:joined`, { sid: socket.id, info: connection.info })
    ack?.(membersOf(room))
  })
  socket.on('leave', async ({ room }: { room: string }) => {
    if (!joined().includes(room)) return
    await socket.leave(room)
    tellLeft(socket, room)
  })
  socket.on('members', ({ room }: { room: string }, ack: Ack) =>
    ack?.(joined().includes(room) ? membersOf(room) : {}),
  )
  socket.on('broadcast', ({ event, data, room }: { event: string; data: unknown; room: string }) => {
    if (joined().includes(room)) socket.to(room).emit(`${room}:${event}`, data)
  })
  socket.on('disconnecting', () => joined().forEach((room) => tellLeft(socket, room)))
}

/** Writes to the connection itself: a request for a WebSocket has no response to write to. */
function refuseForeign(request: IncomingMessage, _response: unknown, next: () => void): void {
  if (isLocalRequest(request)) return next()
  request.socket.on('error', () => {})
  request.socket.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\nContent-Length: 0\r\n\r\n')
}

export function startPush(server: HttpServer): void {
  io = new Server(server, {
    cors: { origin: (origin, allow) => allow(null, !origin || isLocalOrigin(origin)), credentials: true },
    allowRequest: (_request, allow) => allow(null, !push.refusing),
  })
  io.engine.use(refuseForeign)
  io.on('connection', serve)
}

export async function stopPush(): Promise<void> {
  await io?.close()
  io = undefined
}
