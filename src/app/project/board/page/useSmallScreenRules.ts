/*
 * Keeps the second grouping of a kanban board in step with the screen. One watcher follows the
 * scope, the screen size, the view mode and its options, and calls `hideSwimlanes` or
 * `showSwimlanes` inside `boardContext.withoutDraft`. The two share `scope.isReduced`, which marks
 * a board that was cut down for a small screen, and the one open notice.
 */
import { watch } from 'vue'
import { _ } from '@/app/common/translation'
import { useServices } from '@/app/registry'
import type { BoardNotice, BoardScope, ViewModeOptions } from '../boardScope'

/** A phone has no room for swimlanes: they go without a change of the view, and come back on a wider screen. */
export function useSmallScreenRules(getScope: () => BoardScope | undefined): void {
  const { boardContext, screensize } = useServices()
  let notice: BoardNotice | undefined

  const hasSwimlanes = () => boardContext.getSecondGroupBy()?.isNothing() === false

  function closeNotice() {
    notice?.close()
    notice = undefined
  }

  function hideSwimlanes(scope: BoardScope) {
    scope.viewModeOptions.update({ stretched: false, wide: false })
    // Kept from before the grouping is cleared: the notice is only for a board that loses lanes by
    // it.
    const isDropped = hasSwimlanes()
    if (isDropped) boardContext.setSecondGroupBy(null)
    scope.isReduced = true
    closeNotice()
    if (!isDropped) return
    notice = boardContext.createBoardNotice({
      content: _('You cannot display swimlanes in a small screen'),
      withCloseButton: true,
    })
  }

  function showSwimlanes(scope: BoardScope) {
    closeNotice()
    if (!scope.isReduced) return
    scope.isReduced = false
    const { group_by, mode_options } = scope.activeView ?? {}
    const { stretched, wide }: ViewModeOptions = { ...mode_options }
    scope.viewModeOptions.update({ stretched, wide })
    // `group_by` can be missing, one spec or a list: `[[a, b]].flat()[1]` is `b`, while `[a]` and
    // `[undefined]` give `undefined`, and no lanes come back.
    const lanes = [group_by].flat()[1]
    if (lanes && !hasSwimlanes()) boardContext.setSecondGroupBy(lanes)
  }

  watch(
    () => {
      const scope = getScope()
      return [scope, screensize.isXS(), scope?.viewMode?.name, scope?.viewModeOptions] as const
    },
    ([scope, isSmall, mode]) => {
      if (scope && mode === 'kanban') {
        boardContext.withoutDraft(() => (isSmall ? hideSwimlanes(scope) : showSwimlanes(scope)))
      } else closeNotice()
    },
    { immediate: true },
  )
}
