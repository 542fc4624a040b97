/*
 * Keeps a host's view wrapped as its props change, reusing the `ViewStores` for as long as they
 * fit and ending them when they are replaced or the scope is disposed.
 */
import { computed, onScopeDispose } from 'vue'
import { useServices } from '@/app/registry'
import type { View } from '@/services/records'
import { ViewStores, type ViewContent } from './ViewStores'

export interface CardsViewHostProps extends ViewContent {
  view: View
}

/** The mode of a host's view, and the view wrapped for that mode. */
export function useWrappedView(props: CardsViewHostProps) {
  const { cardsViewsUtils, cardsViewsViewWrapper, reportViewWrapper } = useServices()
  // A plain variable, not a ref, so that replacing it inside the computed below doesn't trigger
  // that computed again.
  let stores: ViewStores | undefined
  onScopeDispose(() => stores?.end())

  const mode = computed(() => (props.view.mode ? cardsViewsUtils.getViewModeFromView(props.view) : undefined))
  const withCards = computed(() => {
    const { view, store, board, groupByGroups } = props
    // A dashboard gets no stores; `wrapped` then falls back to the report wrapper.
    if (view.mode === 'report') return undefined
    const content = { store, board, groupByGroups }
    if (!stores?.fits(view, content)) {
      stores?.end()
      stores = new ViewStores(view, content)
    }
    return cardsViewsViewWrapper(view, content, stores)
  })
  const wrapped = computed(() => withCards.value ?? reportViewWrapper(props.view, props.board))
  return { mode, wrapped, withCards }
}
