import type { ApiResponse, Send } from '@/services/apiTypes'
import type { Id } from '@/services/records'
import { nextPageOf } from '@/store'
import type { WaitingWrite } from './waitingWrites'

/** Writes that can wait: the plain data that each kind needs, and the record that it makes. */
export interface OfflineWrites {}
export type Kind = keyof OfflineWrites
export type DataOf<K extends Kind> = OfflineWrites[K]['data']
export type RecordOf<K extends Kind> = OfflineWrites[K]['record']

/** How writes of one kind are sent, and what shows of those that wait. */
export interface WriteKind<Data = unknown, Made extends { id: Id } = { id: Id }> {
  /** Rejects with the failure, and shows no alert. */
  send(data: Data): Promise<Made[]>
  /** What an earlier try has made, if it arrived; only among records that `isUnclaimed` lets pass. */
  findSent(write: WaitingWrite<Data>, isUnclaimed: (record: Made) => boolean): Promise<Made[] | undefined>
  /** It waits: it may come from this tab, from another one or from before a restart. */
  show(write: WaitingWrite<Data>): void
  /** The server has it. Without records, it was discarded, or another tab has sent it and the push channel brings them. */
  confirm(write: WaitingWrite<Data>, records: Made[]): void
  /** The server has refused it; it stays for another try. */
  refuse?(write: WaitingWrite<Data>): void
}

/** Seconds by which a record may seem older than the write that made it. */
const clockError = 600

/** The records of all pages of a list that were made since a time of this device. `timeOf` answers Unix seconds. */
export async function listSince<Item>(
  since: number,
  request: (page: number) => Send,
  timeOf: (item: Item) => number,
): Promise<Item[]> {
  const items: Item[] = []
  for (let page = 1; page;) {
    const { data, headers } = await new Promise<ApiResponse<Item[]>>((resolve, reject) =>
      request(page)<Item[]>((_, response) => resolve(response), reject),
    )
    // A server at another origin may not tell its time.
    const serverAhead = Date.parse(headers('Date') ?? '') - Date.now() || 0
    items.push(...data.filter((item) => timeOf(item) > (since + serverAhead) / 1000 - clockError))
    page = Number(nextPageOf({ headers }))
  }
  return items
}
