import { computed, shallowRef, watch } from 'vue'
import { readLocal, readLocalText, writeLocal } from '@/app/common/browser/localValue'
import { addClosable } from '@/app/common/layers/closing'
import { useServices } from '@/app/registry'
import { useScreen } from '@/app/screen'
import type { BoardScope } from '../boardScope'

declare module '@/app/screen' {
  interface ScreenEvents {
    toggleBoardSidebar: [panel?: string, force?: boolean]
    boardSidebarToggled: []
  }
}

/** Which panel stands beside the board. It stays from board to board, and a guide greets who comes for the first time. */
export function useBoardSidebar(getScope: () => BoardScope | undefined) {
  const { boardSidebarPanels, screensize } = useServices()
  const screen = useScreen()

  const shown = shallowRef(
    readLocal('showSidebar', false)
      ? readLocal('sidebarPanel', '') || boardSidebarPanels.get()[0].name
      : undefined,
  )

  /** A phone has no room for a panel. When it is turned while somebody writes there, the panel stays and fills the screen. */
  const isKept = shallowRef(false)
  watch(
    () => screensize.isXS(),
    (isSmall) => (isKept.value = isSmall && !!document.querySelector('.board-sidebar .content-composer')),
  )

  /** Closes without a panel, and for the one that shows unless it is forced. */
  function toggleSidebar(panel?: string, force = false): void {
    shown.value = force || panel !== shown.value ? panel : undefined
    writeLocal('showSidebar', !!shown.value)
    writeLocal('sidebarPanel', panel ?? '')
    screen.broadcast('boardSidebarToggled')
  }
  screen.on('toggleBoardSidebar', toggleSidebar)

  watch(getScope, (scope) => {
    if (!scope) return
    scope.toggleSidebar = toggleSidebar
    const { id, has_guide, status } = scope.project
    const key = `firstTimeVisit:${id}`
    const isFirstVisit = readLocalText(key) === null
    writeLocal(key, isFirstVisit)
    // A guide that waits unseen would cover the board as soon as the phone is turned.
    if (isFirstVisit && has_guide && !status && !screensize.isXS()) toggleSidebar('guide', true)
  })

  const panel = computed(() => {
    if (screensize.isXS() && !isKept.value) return
    return boardSidebarPanels.get().find(({ name }) => name === shown.value)
  })
  watch(
    () => isKept.value && !!panel.value,
    (isOverBoard, _before, onCleanup) => {
      if (isOverBoard) onCleanup(addClosable({ close: () => toggleSidebar() }))
    },
  )
  return { panel, toggleSidebar }
}
