import { computed, watch } from 'vue'
import { live } from '@/app/live'
import type { ViewModeOptions } from '@/app/project/board/boardScope'
import { services } from '@/app/registry'
import type { StoredWidths } from '@/app/view-modes/table/columnWidths'
import { isEqual } from '@/store'

/**
 * Views hold the names of the fields and contexts that show. A renamed one keeps its place on the open board, and the
 * width of its column. That is no change of the view, but one that is under way goes on.
 */
export function useRenamedFields(): void {
  const { boardContext } = services
  const scope = boardContext.top()
  const fields = computed(() => {
    const ofCards = live(boardContext.getModelStore()).getAttributesFromModels()
    const contexts = live(boardContext.getGroupTypeStore(false)).asAttributes()
    return [...ofCards, ...contexts].map(({ id, name }) => ({ id, name }))
  })

  watch(fields, (next, former) => {
    const namesNow = (name: string): string[] => {
      const ids = former.filter((field) => field.name === name).map(({ id }) => id)
      const now = next.filter(({ id }) => ids.includes(id))
      return now.length ? now.map((field) => field.name) : [name]
    }
    const options = scope.viewModeOptions
    const { visible_attributes: list, columnWidths: widths } = options.data
    const renamed: Partial<ViewModeOptions> = {}
    if (list) renamed.visible_attributes = [...new Set(list.flatMap(namesNow))]
    if (widths) {
      const moved = Object.entries(widths).flatMap(([name, width]) =>
        namesNow(name).map((now) => [now, width]),
      )
      renamed.columnWidths = Object.fromEntries(moved) as StoredWidths
    }
    if (Object.entries(renamed).every(([key, value]) => isEqual(value, options.get(key)))) return
    const write = () => void options.update(renamed)
    if (scope.activeView?._draft) write()
    else boardContext.withoutDraft(write)
  })
}
