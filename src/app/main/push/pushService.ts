import { Injectable } from '@/app/registry'
import { TarselPushConnection, type PushUserInfo } from '@/services/push/connection'
import type { TarselPushRoom } from '@/services/push/room'
import { Emitter, type Off } from '@/store/emitter'
import { session } from '@/store/session'

declare module '@/app/registry' {
  interface Services {
    pushService: PushService
  }
}
declare module '../session/config' {
  interface ServerConfig {
    /** Address of the push server. */
    socketio_url?: string
  }
}

interface Subscription {
  event: string
  callback: (data: never) => void
  off?: Off
}

/** The one push connection, opened with the token of the user who is signed in at that moment. */
export class PushService extends Injectable(
  'baseUrl',
  'config',
  'connectivity',
  'currentUser',
  'tarselServiceFactory',
) {
  connection?: TarselPushConnection
  /** They outlive a connection: the next one gets them too. */
  private readonly subscriptions = new Set<Subscription>()

  private readonly events = new Emitter<{ connected: []; resumed: [] }>()

  connect(): TarselPushConnection {
    if (this.connection) return this.connection
    const url = this.config.socketio_url ?? this.baseUrl.url
    const connection = new TarselPushConnection(url, this.currentUser.socketio_token ?? '')
    this.connection = connection
    connection.addEventListener('socketIdChanged', ({ detail }) =>
      this.tarselServiceFactory.setDefaultHeader('X-SocketIO-SID', detail.id),
    )
    // Never from inside the transport's own callback.
    const report = (step: () => void) => () =>
      setTimeout(() => {
        if (connection === this.connection) step()
      })
    connection.addEventListener(
      'connectionLost',
      report(() => this.connectivity.notifyConnectionLost()),
    )
    for (const event of ['connected', 'reconnected'] as const) {
      connection.addEventListener(
        event,
        report(() => this.connectivity.notifyConnectionRecovered()),
      )
    }
    connection.addEventListener(
      'connected',
      report(() => this.events.emit('connected')),
    )
    const tellResumed = report(() => this.events.emit('resumed'))
    connection.addEventListener('reconnected', () => this.connectivity.offline || tellResumed())
    for (const subscription of this.subscriptions) this.subscribe(subscription)
    return connection
  }

  /** Opens a new connection for the present user, in place of any other. */
  async open(): Promise<void> {
    await session.during(this.findToken())
    this.close()
    this.connect()
  }

  close(): void {
    this.connection?.close()
    this.connection = undefined
    this.tarselServiceFactory.setDefaultHeader('X-SocketIO-SID')
  }

  /** What others do now comes to light only when the link is back. */
  get isBroken(): boolean {
    return !!this.connection?.isBroken
  }

  setUserInfo(info: PushUserInfo): void {
    this.connect().setUserInfo(info)
  }

  /** Hears an event that the server sends to this user, whichever connection it comes on. */
  on<Data = unknown>(event: string, callback: (data: Data) => void): Off {
    const subscription: Subscription = { event, callback }
    this.subscriptions.add(subscription)
    if (this.connection) this.subscribe(subscription)
    return () => {
      this.subscriptions.delete(subscription)
      subscription.off?.()
    }
  }

  /** Hears whenever the server has accepted a connection. Rooms of a connection that was closed must be joined anew. */
  onConnected(callback: () => void): Off {
    return this.events.on('connected', callback)
  }

  /** Hears when the link is back after a gap that `connectivity` doesn't tell of. What was sent meanwhile is lost. */
  onResumed(callback: () => void): Off {
    return this.events.on('resumed', callback)
  }

  async join(roomName: string): Promise<TarselPushRoom> {
    if (!this.connection) await session.during(this.findToken())
    return this.connect().join(roomName)
  }

  /** A user known from the copy on this device has no token; only the server can give one. */
  lacksToken(): boolean {
    return this.currentUser.isAuthenticated() && !this.currentUser.socketio_token
  }

  private async findToken(): Promise<void> {
    if (this.lacksToken()) await this.currentUser.load(true)
  }

  private subscribe(subscription: Subscription): void {
    subscription.off = this.connection?.on(subscription.event, subscription.callback)
  }
}
