import { useTimeoutFn } from '@vueuse/core'
import { onScopeDispose, reactive, shallowReactive, watch } from 'vue'
import { latest } from '@/app/common/latest'
import { toggled } from '@/app/common/toggled'
import type { AdminTablePage, Loader, TableQuery } from './types'

interface TableState<Row> {
  state: 'loading' | 'loaded' | 'failed'
  page: number
  answer?: AdminTablePage<Row>
  sortBy: string | null
  sortAsc: boolean
  /** In the order of ticking; always rows of `answer`. */
  selectedRows: Row[]
}

/** One page of a listing that the server filters and sorts. Without a loader it stays empty. */
export function usePagedRows<Row extends object>(loader: Loader<Row> | undefined, filter: () => string) {
  const table = shallowReactive<TableState<Row>>({
    state: 'loaded',
    page: 1,
    sortBy: null,
    sortAsc: false,
    selectedRows: [],
  })
  const query = (): TableQuery => ({ filter: filter(), sort_by: table.sortBy, sort_asc: table.sortAsc })
  const newest = latest()
  let askedPage = 1

  async function load(page = askedPage): Promise<void> {
    if (!loader) return
    askedPage = page
    table.state = 'loading'
    const [result] = await newest(Promise.allSettled([loader({ ...query(), page })]))
    if (result.status === 'rejected') return void (table.state = 'failed')
    const answer = result.value
    // The rows of the last page may all have been deleted.
    if (page > answer.nb_pages && page > 1) return load(Math.max(answer.nb_pages, 1))
    // What a form saves into a row shows at once.
    const results = reactive(answer.results)
    Object.assign(table, { state: 'loaded', page, answer: { ...answer, results }, selectedRows: [] })
  }

  function sort(property: string): void {
    table.sortAsc = property === table.sortBy && !table.sortAsc
    table.sortBy = property
    void load(1)
  }

  function toggle(row: Row): void {
    table.selectedRows = toggled(table.selectedRows, row)
  }

  const typing = useTimeoutFn(() => void load(1), 700, { immediate: false })
  watch(filter, () => typing.start())
  onScopeDispose(() => newest.cancel())
  void load(1)

  return { table, query, load, sort, toggle }
}
