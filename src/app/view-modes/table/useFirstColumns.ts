import { computed, onScopeDispose, shallowRef } from 'vue'
import { awaitTurn, leaveTurn } from '../drawn/turns'
import { TITLE } from './columnWidths'
import type { TableHost } from './tableHost'

/** The host, but for the first frame with only those columns that the screen has room for. */
export function useFirstColumns(host: TableHost, widthOf: (name: string) => number): TableHost {
  const isWhole = shallowRef(false)
  function addRest(): number {
    isWhole.value = true
    return 0
  }
  awaitTurn(addRest, true)
  onScopeDispose(() => leaveTurn(addRest))

  const columns = computed(() => {
    if (isWhole.value) return host.columns
    // A wide title is cut to leave room beside it.
    let room = screen.width - Math.min(widthOf(TITLE), screen.width / 3)
    return host.columns.filter(({ name }) => (room -= widthOf(name)) + widthOf(name) > 0)
  })
  return Object.create(host, { columns: { get: () => columns.value } }) as TableHost
}
