import type { Send } from '@/services/apiTypes'
import type { AdminTablePage, Loader, TableQuery } from './types'

interface ListAction {
  prepare(values: TableQuery & { page: number }): { get: Send }
}

export const loaderOf =
  <Row>(action: ListAction): Loader<Row> =>
  async (query) =>
    (await action.prepare(query).get<AdminTablePage<Row>>()).data

/** Sends the browser for the whole listing as a file. */
export const exportOf =
  (action: { url(): string }) =>
  ({ filter, sort_by, sort_asc }: TableQuery): void => {
    const query = new URLSearchParams({ filter, sort_by: sort_by ?? '', sort_asc: String(sort_asc) })
    location.assign(`${action.url()}?${query.toString()}`)
  }
