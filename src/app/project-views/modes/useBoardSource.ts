import { watch } from 'vue'
import { useServices } from '@/app/registry'
import { provideCardSource, type CardSource } from '@/app/view-modes/cardSource'
import { boardSource } from '../boardSource'

/** Feeds the open board to the mode below this component. */
export function useBoardSource(): CardSource {
  const { boardContext, cardGroupStore, connectivity } = useServices()
  const scope = boardContext.top()
  const source = boardSource()
  provideCardSource(source)

  // What was missed without a connection. When that fails too, the groups stay as they are.
  async function reloadGroups(): Promise<void> {
    for (const level of scope.groupBy ?? []) {
      const groupType = level.getGroupType(true)
      if (groupType) await cardGroupStore.loader().loadAllOfType(groupType, scope.board)
    }
  }
  watch(
    () => connectivity.offline,
    (isOffline) => isOffline || void reloadGroups().catch(() => {}),
  )
  return source
}
