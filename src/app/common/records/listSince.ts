import type { ApiResponse, Send } from '@/services/apiTypes'
import { nextPageOf } from '@/store'

/** Seconds by which a record may seem older than the write that made it. */
export const clockError = 600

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
