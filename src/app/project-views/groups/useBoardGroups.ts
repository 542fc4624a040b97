import { computed, watch } from 'vue'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import type { CardGroup } from '@/services/records'
import { sameList } from './sameList'

/** The groups of the open board, in their order, and whether the cards without one have a list as well. */
export function useBoardGroups() {
  const { boardContext, cardGroupStore, connectivity, projectViewsBoardUtils } = useServices()

  const level = computed(() => boardContext.getFirstGroupBy())
  const groups = computed<readonly CardGroup[]>((former) => {
    const held = level.value && live(level.value.store).query().sortBy('position').toArray()
    return sameList(former, held ?? [])
  })
  const isUngroupedShown = computed(() => {
    const isWanted = !!boardContext.getViewModeOptions().get('showUngroupedCards')
    return projectViewsBoardUtils.isUngroupedVisible(level.value, isWanted)
  })

  watch(
    () => !connectivity.offline,
    (isConnected) => {
      const groupType = isConnected && level.value?.getGroupType()
      // What was missed without a connection. When that fails too, the groups stay as they are.
      if (groupType)
        void cardGroupStore
          .loader()
          .loadAllOfType(groupType, boardContext.getBoard())
          .catch(() => {})
    },
  )
  return { level, groups, isUngroupedShown }
}
