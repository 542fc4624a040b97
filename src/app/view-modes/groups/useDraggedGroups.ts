import { computed, shallowRef, watch, type ComputedRef } from 'vue'
import { useDragList } from '@/app/common/drag'
import type { CardGroup } from '@/services/records'
import type { GroupDragSettings } from '../cardEditing'
import { useCardSource } from '../cardSource'
import type { Level } from './useLevel'

/** The groups of a level as they stand in their container, where they can be dragged into another order. */
export function useDraggedGroups(
  level: Level,
  container: () => HTMLElement,
  settings: Omit<GroupDragSettings, 'level' | 'settled'>,
): ComputedRef<readonly CardGroup[]> {
  const { edit } = useCardSource()
  /** As a drop left them, until the store says so. */
  const dropped = shallowRef<readonly CardGroup[]>()
  const settled = () => (dropped.value = undefined)
  watch(() => level.groups, settled)
  const groups = computed(() => dropped.value ?? level.groups)

  if (edit) {
    useDragList<CardGroup, null>(() => ({
      element: container(),
      container: container(),
      owner: null,
      items: () => groups.value,
      apply: (moved) => (dropped.value = moved),
      options: edit.groupDrag({ ...settings, level: level.index, settled }),
      isOpen: () => edit.canDragGroups(level.index),
    }))
  }
  return groups
}
