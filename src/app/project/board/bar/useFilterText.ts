import { useTimeoutFn } from '@vueuse/core'
import { computed, onScopeDispose, shallowRef, watch } from 'vue'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import { useProjectQuery } from './useProjectQuery'

const pause = 500

/**
 * The text of the filter box: a filter of the board or, after a "=", a query. `changed` hears whenever another text has
 * taken effect.
 */
export function useFilterText({ allowsQueries, changed }: { allowsQueries: boolean; changed: () => void }) {
  const { boardContext } = useServices()
  const search = boardContext.getSearch()
  const query = useProjectQuery()

  const text = shallowRef(search.query)
  const isQueryMode = computed(() => allowsQueries && text.value.startsWith('='))
  const { start: applySoon, stop, isPending: isTyping } = useTimeoutFn(apply, pause, { immediate: false })

  function apply(): void {
    stop()
    const filter = text.value.trim()
    if (isQueryMode.value) void query.run(filter.slice(1))
    else if (!filter && search.query) boardContext.resetFilters()
    else if (filter !== search.query) boardContext.filter(filter)
    changed()
  }

  function type(typed: string): void {
    const wasQueryMode = isQueryMode.value
    // Before the text is taken: the box follows the filter that goes.
    if (allowsQueries && typed.startsWith('=') && !wasQueryMode) clear()
    text.value = typed
    if (isQueryMode.value !== wasQueryMode) changed()
    if (isQueryMode.value ? typed !== '=' : typed || !wasQueryMode) applySoon()
    else apply()
  }

  function clear(): void {
    stop()
    text.value = ''
    void query.run('')
    if (search.query) boardContext.resetFilters()
  }

  /** A filter from elsewhere. Blanks around the user's own stay: they may be about to go on. */
  function follow(): void {
    if (isTyping.value || text.value.trim() === search.query) return
    text.value = search.query
    changed()
  }
  onScopeDispose(search.on(follow, false))
  watch(() => live(search).query, follow, { flush: 'sync' })

  return {
    text,
    query,
    isQueryMode,
    isTyping,
    type,
    apply,
    reset: () => {
      clear()
      changed()
    },
  }
}
