import type { ManagerOptions, Socket, SocketOptions } from 'socket.io-client'
import { delay } from '@/store/delay'
import type { Off } from '@/store/emitter'
import { TarselPushEventTarget } from './eventTarget'
import { TarselPushRoom } from './room'

/** What a client tells the others about its user. */
export interface PushUserInfo {
  id: number
  avatar_url?: string | null
  username: string
  display_name: string
  /** Address and title of the screen that the user looks at. */
  current?: [address: string, title: string]
  guest?: boolean
}

interface ConnectionEvents {
  connected: undefined
  /** Every connection has a new id, those after a broken link too. */
  socketIdChanged: { id: string }
  /** The server has been out of reach for several attempts. */
  connectionLost: undefined
  reconnected: undefined
  disconnected: undefined
}

export type PushOptions = Partial<ManagerOptions & SocketOptions>

const ATTEMPTS_BEFORE_LOST = 5
const PAUSE_AFTER_REFUSAL = 5_000

/** The first screen doesn't wait for this code. It is asked for until it arrives, or nobody wants it any more. */
async function loadTransport(isWanted: () => boolean) {
  do {
    const transport = await import('socket.io-client').catch(() => undefined)
    if (transport) return transport.io
    await delay(PAUSE_AFTER_REFUSAL)
  } while (isWanted())
}

/** The link to the push server. It mends itself, and keeps its rooms and the user's info when it does. */
export class TarselPushConnection extends TarselPushEventTarget<ConnectionEvents> {
  socket?: Socket
  readonly rooms = new Map<string, TarselPushRoom>()
  private info?: PushUserInfo
  private opening?: Promise<string | undefined>
  /** What was asked of the link while the transport's code was on its way. */
  private readonly early: ((socket: Socket) => void)[] = []

  constructor(
    readonly url: string,
    readonly token: string | null | undefined,
    autoConnect = true,
  ) {
    super()
    if (autoConnect) void this.connect()
  }

  /** Answers the connection's id, at the first success. */
  connect(options: PushOptions = {}): Promise<string | undefined> {
    if (this.socket) return Promise.resolve(this.socket.id)
    if (this.opening) return this.opening
    this.rooms.clear()
    const opening: Promise<string | undefined> = new Promise((resolve) => {
      void loadTransport(() => this.opening === opening).then((io) => {
        if (!io || this.opening !== opening) return
        this.socket = io(this.url, {
          ...options,
          forceNew: true,
          // A missing token would travel as the text "undefined".
          query: { ...options.query, token: this.token ?? '' },
        })
        this.follow(this.socket, resolve)
        for (const step of this.early.splice(0)) step(this.socket)
      })
    })
    return (this.opening = opening)
  }

  setUserInfo(info: PushUserInfo): void {
    this.info = info
    // While the link is down, the latest info waits for the next connection.
    if (this.socket?.connected) this.socket.emit('set', info)
  }

  getUserInfo(): Promise<unknown> {
    return this.ask('get')
  }

  /** The room, once the server has let us in; rejected when it does not. */
  async join(name: string): Promise<TarselPushRoom> {
    const joined = this.rooms.get(name)
    if (joined) return joined
    const room = new TarselPushRoom(this, name)
    room.addEventListener('joined', () => this.rooms.set(name, room))
    room.addEventListener('left', () => this.forget(room))
    await room.join()
    return room
  }

  /** Hears an event that the server sends to this user, outside of any room. */
  on<Data = unknown>(event: string, listener: (data: Data) => void): Off {
    this.withSocket((socket) => socket.on(event, listener))
    return () => this.withSocket((socket) => socket.off(event, listener))
  }

  send(event: string, data: unknown): void {
    this.withSocket((socket) => socket.emit(event, data))
  }

  /** The server's answer. A question whose answer was lost with the link is put again on the next one. */
  ask<Answer>(event: string, ...data: unknown[]): Promise<Answer> {
    return new Promise((resolve) =>
      this.withSocket((socket) => {
        const put = () =>
          socket.emit(event, ...data, (answer: Answer) => {
            socket.off('connect', put)
            resolve(answer)
          })
        if (socket.connected) put()
        socket.on('connect', put)
      }),
    )
  }

  close(): void {
    const { socket } = this
    this.socket = this.opening = undefined
    this.early.length = 0
    this.rooms.clear()
    socket?.disconnect()
  }

  private withSocket(step: (socket: Socket) => void): void {
    if (this.socket) step(this.socket)
    else if (this.opening) this.early.push(step)
  }

  private forget(room: TarselPushRoom): void {
    if (this.rooms.get(room.name) === room) this.rooms.delete(room.name)
  }

  /** What happens now is told to nobody here. */
  isBroken = false

  private follow(socket: Socket, firstConnected: (id: string | undefined) => void): void {
    let wasConnected = false
    let lost = false

    socket.on('connect', () => {
      // A first link that was long in coming has missed as much.
      const again = wasConnected || lost || this.isBroken
      wasConnected = true
      lost = this.isBroken = false
      if (this.info) socket.emit('set', this.info)
      this.tell('connected')
      this.tell('socketIdChanged', { id: socket.id! })
      firstConnected(socket.id)
      if (!again) return
      for (const room of this.rooms.values()) room.join(true).catch(() => this.forget(room))
      this.tell('reconnected')
    })

    socket.io.on('reconnect_attempt', (attempt) => {
      lost = attempt > ATTEMPTS_BEFORE_LOST
      if (lost) this.tell('connectionLost')
    })

    // The transport tries again by itself after a broken link, but not when the server ended it.
    const tryAgain = () => {
      if (socket === this.socket) this.isBroken = true
      if (socket.active) return
      setTimeout(() => {
        if (socket === this.socket) socket.connect()
      }, PAUSE_AFTER_REFUSAL)
    }
    socket.on('connect_error', tryAgain)
    socket.on('disconnect', () => {
      this.tell('disconnected')
      tryAgain()
    })
  }
}
