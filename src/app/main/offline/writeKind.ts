import type { ApiFailure } from '@/services/apiTypes'
import type { Id } from '@/services/records'
import type { WaitingWrite } from './waitingWrites'

/** Writes that can wait: the plain data that each kind needs, and the record that it makes. */
export interface OfflineWrites {}
export type Kind = keyof OfflineWrites
export type DataOf<K extends Kind> = OfflineWrites[K]['data']
export type RecordOf<K extends Kind> = OfflineWrites[K]['record']

/** How writes of one kind are sent, and what shows of those that wait. */
export interface WriteKind<Data = unknown, Made extends { id: Id } = { id: Id }> {
  /** The kind of its records, for `madeHere`. */
  readonly makes: string
  /** Rejects with the failure, and shows no alert. */
  send(data: Data): Promise<Made[]>
  /** What an earlier try has made, if it arrived. What isn't new was there before, or another request has made it. */
  findSent(write: WaitingWrite<Data>, isNew: (record: Made) => boolean): Promise<Made[] | undefined>
  /** It waits: it may come from this tab, from another one or from before a restart. */
  show(write: WaitingWrite<Data>): void
  /** The server has it. Without records, it was discarded, or another tab has sent it and the push channel brings them. */
  confirm(write: WaitingWrite<Data>, records: Made[]): void
  /** The server has refused it; it stays for another try, unless it is given up now. */
  refuse?(write: WaitingWrite<Data>, failure: ApiFailure): void | Promise<void>
}
