/*
 * Copies the context into a snapshot that is replaced as a whole, and keeps the previous one while
 * a search runs or a view is being prepared.
 */
import { shallowRef } from 'vue'
import { useServices } from '@/app/registry'
import type { Screen } from '@/app/screen'

/** What the search page shows. View, cards and groups change together, so that they always belong to each other. */
export function useSearchResult(screen: Screen) {
  const { globalSearchContext: context } = useServices()
  const take = () => ({
    view: context.activeView,
    cardStore: context.cardStore,
    groupByChoices: context.groupByChoices,
    groupByGroups: context.groupByGroups,
    failure: context.failure,
  })
  const result = shallowRef(take())
  const loading = shallowRef(true)

  function follow(): void {
    if (context.isSearching) loading.value = true
    else if (context.activeView === context.latestView) {
      // A search may be answered before its view is active; the later `activeViewChanged` then
      // brings the snapshot.
      result.value = take()
      // Two unset views are equal as well, and count as still loading.
      loading.value = !context.activeView
    }
  }
  for (const name of ['searchStarted', 'searchResolved', 'searchRejected', 'activeViewChanged'] as const) {
    context.onForScreen(screen, name, follow)
  }
  return { result, loading }
}

export type SearchResult = ReturnType<typeof useSearchResult>['result']['value']
