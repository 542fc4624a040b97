import { appEvents } from '@/app/common/appEvents'
import { Injectable } from '@/app/registry'
import type { ApiFailure } from '@/services/apiTypes'
import { session } from '@/store/session'
import { waitingWrites, type WaitingWrite } from './waitingWrites'

declare module '@/app/registry' {
  interface Services {
    offlineSync: OfflineSync
  }
}
declare module '@/app/common/appEvents' {
  interface AppEvents {
    offlineSyncNeeded: []
    offlineSyncStart: []
    /** True when everything was sent. */
    offlineSyncEnd: [complete: boolean]
  }
}

/** Changes that can wait for the connection, with the data that they need: plain values only. */
export interface OfflineWrites {}
type Kind = keyof OfflineWrites

/**
 * Sends one change and calls back once. `waiting` is the entry of a change that has waited. When it is in
 * doubt, look on the server first whether the change has arrived, or it will be made twice.
 */
type Send<Data> = (
  data: Data,
  waiting: Pick<WaitingWrite, 'id' | 'madeAt' | 'inDoubt'> | undefined,
  success: () => void,
  error: (failure?: ApiFailure) => void,
) => void

type Outcome = 'sent' | 'refused' | 'unreachable'

const replayDelay = 10_000
const retryDelay = 5000

/** The queue of changes made without a connection. It is sent in order, once the connection is back for good. */
export class OfflineSync extends Injectable(
  'connectivity',
  'currentUser',
  'swalService',
  'translation',
  'UUIDGenerator',
) {
  queue: WaitingWrite[] = []
  autoSync = true
  private running = false
  private stopping = false
  /** Rises with every change, so that their order survives a restart. */
  private lastMadeAt = 0
  private replayTimer?: ReturnType<typeof setTimeout>
  private readonly senders = new Map<string, Send<unknown>>()
  /** Changes of which the device holds no copy (yet). */
  private readonly unsaved = new Set<WaitingWrite>()

  /** Says how changes of a kind are sent. Done at start, for those that wait from before a restart. */
  register<K extends Kind>(kind: K, send: Send<OfflineWrites[K]>): void {
    this.senders.set(kind, send as Send<unknown>)
  }

  /** Sends the change now or, without a connection, queues it and hands its sync id to `local`. */
  try<K extends Kind>(
    label: string,
    kind: K,
    data: OfflineWrites[K],
    local?: (syncId: string) => void,
  ): string | undefined {
    if (!this.connectivity.offline) {
      this.senderOf(kind)(
        data,
        undefined,
        () => {},
        () => {},
      )
      return undefined
    }
    const syncId = this.push(label, kind, data)
    local?.(syncId)
    return syncId
  }

  push<K extends Kind>(label: string, kind: K, data: OfflineWrites[K]): string {
    const id = this.UUIDGenerator.uuid4()
    this.lastMadeAt = Math.max(Date.now(), this.lastMadeAt + 1)
    const write = { id, label, kind, data, userId: this.currentUser.id, madeAt: this.lastMadeAt }
    this.queue.push(write)
    this.save(write)
    appEvents.emit('offlineSyncNeeded')
    return id
  }

  /** After the offline database was emptied: what waits is no copy of anything that the server has. */
  saveAgain(): void {
    for (const write of this.queue) this.save(write)
  }

  /** Takes up what the user left waiting when the application ended. */
  async restore(): Promise<void> {
    const { number } = session
    const known = new Set(this.queue.map(({ id }) => id))
    const writes = await waitingWrites.load(this.currentUser.id).catch(() => [])
    if (number !== session.number || !writes.some(({ id }) => !known.has(id))) return
    this.queue.unshift(...writes.filter(({ id }) => !known.has(id)))
    appEvents.emit('offlineSyncNeeded')
    if (!this.connectivity.offline) this.replaySoon()
  }

  needsSync(): boolean {
    return this.queue.length > 0
  }

  isSyncing(): boolean {
    return this.running
  }

  /** Whether something would be lost if the application ended now. */
  wouldLose(): boolean {
    return this.unsaved.size > 0
  }

  stopSync(): void {
    this.stopping = true
  }

  replaySoon(): void {
    this.cancelReplay()
    this.replayTimer = setTimeout(() => {
      if (this.autoSync) void this.sync()
    }, replayDelay)
  }

  cancelReplay(): void {
    clearTimeout(this.replayTimer)
  }

  /** Whether nothing is left to send. */
  async sendNow(): Promise<boolean> {
    if (this.running) {
      await new Promise<void>((resolve) => {
        const off = appEvents.on('offlineSyncEnd', () => {
          off()
          resolve()
        })
      })
    } else if (this.needsSync()) await this.sync()
    return !this.needsSync() && !this.running
  }

  async sync(retry = false): Promise<void> {
    if (this.running) return
    const { number } = session
    this.running = true
    this.stopping = false
    appEvents.emit('offlineSyncStart')

    const failed: WaitingWrite[] = []
    let unreachable = false
    while (this.queue.length && !this.stopping && !unreachable && this.connectivity.online) {
      const write = this.queue.shift()!
      const outcome = await this.send(write)
      // Before the next one, or a restart would send it again.
      if (outcome === 'sent') await this.forget(write)
      else failed.push(write)
      if (number !== session.number) return
      unreachable = outcome === 'unreachable'
    }

    const complete = !this.queue.length && !failed.length
    appEvents.emit('offlineSyncEnd', complete)
    if (failed.length && !this.queue.length && !unreachable && this.connectivity.online) {
      await this.report(failed, retry)
      return
    }
    this.queue.unshift(...failed)
    this.running = false
    if (unreachable) this.replaySoon()
  }

  /** Forgets everything that waits: it belongs to a user who has signed out. */
  reset(): void {
    this.cancelReplay()
    this.queue = []
    this.unsaved.clear()
    this.running = false
  }

  private async send(write: WaitingWrite): Promise<Outcome> {
    const entry = { ...write }
    write.inDoubt = true
    await waitingWrites.save(write).catch(() => {})
    const outcome = await new Promise<Outcome>((resolve) => {
      this.senderOf(write.kind)(
        write.data,
        entry,
        () => resolve('sent'),
        (failure) => resolve(failure?.status === 0 ? 'unreachable' : 'refused'),
      )
    }).catch((error): Outcome => {
      console.error(error)
      return 'refused'
    })
    if (outcome === 'refused') write.inDoubt = false
    return outcome
  }

  private senderOf(kind: string): Send<unknown> {
    const send = this.senders.get(kind)
    if (!send) throw new Error(`Nobody sends changes of the kind "${kind}"`)
    return send
  }

  private save(write: WaitingWrite): void {
    this.unsaved.add(write)
    waitingWrites.save(write).then(
      () => this.unsaved.delete(write),
      () => {},
    )
  }

  private async forget(write: WaitingWrite): Promise<void> {
    this.unsaved.delete(write)
    await waitingWrites.remove(write).catch(() => {})
  }

  /** Says what the server has refused. The first time, the user may have it tried once more. */
  private async report(failed: WaitingWrite[], retry: boolean): Promise<void> {
    const { _ } = this.translation
    const { number } = session
    const again = await this.swalService
      ._({
        title: _('Error during synchronization'),
        text: [
          _('The following items failed to synchronized:'),
          ...failed.map(({ label }) => `• ${label}`),
        ].join('\n'),
        type: 'error',
        ...(!retry && { showCancelButton: true, confirmButtonText: _('Try again') }),
      })
      .catch(() => false)
    if (again && !retry) await new Promise((resolve) => setTimeout(resolve, retryDelay))
    if (number !== session.number) return
    this.running = false
    if (again && !retry) {
      this.queue.unshift(...failed)
      await this.sync(true)
    } else {
      await Promise.all(failed.map((write) => this.forget(write)))
    }
  }
}
