/*
 * Turns an admin listing action into page loads, a lookup of one new row and a file download, each
 * built from a filter and a sort order.
 */
import { quietly } from '@/app/common/records/write'
import type { Send } from '@/services/apiTypes'
import type { AdminTablePage, Loader, TableQuery } from './types'

interface ListAction {
  prepare(values: TableQuery & { page: number }): { get: Send }
}

export const loaderOf =
  <Row>(action: ListAction): Loader<Row> =>
  async (query) =>
    (await action.prepare(query).get<AdminTablePage<Row>>()).data

/** What a creation has made: names are given once. */
export async function newestRow<Row>(
  action: ListAction,
  name: string,
  isIt: (row: Row) => boolean,
): Promise<Row | undefined> {
  // Highest ids come first, since only page 1 is searched.
  const query = { page: 1, filter: name, sort_by: 'id', sort_asc: false }
  return (await quietly<AdminTablePage<Row>>(action.prepare(query).get)).results.find(isIt)
}

/** Sends the browser for the whole listing as a file. */
export const exportOf =
  (action: { url(): string }) =>
  ({ filter, sort_by, sort_asc }: TableQuery): void => {
    // A null column would travel as the text "null", so it becomes an empty one.
    const query = new URLSearchParams({ filter, sort_by: sort_by ?? '', sort_asc: String(sort_asc) })
    location.assign(`${action.url()}?${query.toString()}`)
  }
