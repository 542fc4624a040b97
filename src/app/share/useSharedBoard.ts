import { objectOmit, useTimeoutFn } from '@vueuse/core'
import { useLoading } from '@/app/common/panels/useLoading'
import { makeBoardScope } from '@/app/project/board/boardScope'
import { useServices } from '@/app/registry'
import { useScreen } from '@/app/screen'
import type { SharedView } from './sharedLink'
import { storeAround, storeWorkspace } from './storeShared'

/** Cards that arrive this closely after each other refresh the view once. */
const QUIET = 300

/** Opens the board of a shared view, read-only, and loads its cards. */
export function useSharedBoard(token: string, shared: SharedView) {
  const { boardContext, cardStore, viewStore } = useServices()
  const screen = useScreen()

  const scope = makeBoardScope({
    screen,
    ...storeWorkspace(screen, shared),
    shareMode: true,
    shareModeData: shared,
    archivedLoaded: !!shared.include_archived,
    withLocalStorage: false,
    listenLocationChange: false,
  })
  const view = viewStore.upsert(objectOmit(shared, ['project', 'activities', 'analytics', 'group_types']))
  const activate = () => boardContext.setActiveView(view, true)
  boardContext.bind(scope)
  activate()

  // The types and people that cards bring along may be what the view groups by.
  const refresh = useTimeoutFn(activate, QUIET, { immediate: false })
  screen.whenEnded(
    cardStore.on('inserted', (card) => {
      storeAround(card)
      refresh.start()
    }),
  )

  const loading = useLoading(() =>
    cardStore
      .loader()
      .loadAllCardsOfSharedView(token)
      .finally(() => (scope.loaded = true)),
  )
  return { scope, loading }
}
