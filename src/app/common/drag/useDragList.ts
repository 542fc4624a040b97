import { onBeforeUnmount, onMounted } from 'vue'
import { lists } from './lists'
import { watchPress } from './press'
import type { DragList } from './types'

/** Makes the items of a list draggable and the list a drop zone; the answer ends both. */
export function registerList<Item, Owner>(list: DragList<Item, Owner>): () => void {
  const registered = list as unknown as DragList
  lists.set(list.element, registered)
  const unwatch = watchPress(registered)
  return () => {
    unwatch()
    lists.delete(list.element)
  }
}

/** As `registerList`, for as long as the component is mounted. The list is asked for once, when it is. */
export function useDragList<Item, Owner>(list: () => DragList<Item, Owner> | null): void {
  let end: (() => void) | undefined
  onMounted(() => {
    const mounted = list()
    if (mounted) end = registerList(mounted)
  })
  onBeforeUnmount(() => end?.())
}
