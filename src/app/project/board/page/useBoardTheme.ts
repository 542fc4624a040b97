import { onScopeDispose, watchEffect } from 'vue'
import { shownTitle } from '@/app/card/pendingTitles'
import { live, liveRef } from '@/app/live'
import { useServices } from '@/app/registry'
import type { BoardScope } from '../boardScope'
import { boardThemeClass, colorOf } from './boardTheme'

/** Gives the window the title of the board and the colour of its workspace. */
export function useBoardTheme(getScope: () => BoardScope | undefined): void {
  const services = useServices()
  const { cardModal, documentTitleService, interfaceTheme } = services
  const project = liveRef(() => getScope()?.project)

  watchEffect((onCleanup) => {
    if (!project.value) return
    const theme = boardThemeClass(project.value, services)
    interfaceTheme.setPageColor(colorOf(project.value), !project.value.color)
    document.body.classList.add(theme)
    onCleanup(() => document.body.classList.remove(theme))
  })

  watchEffect(() => {
    const board = live(getScope()?.board)
    // The card that the address names gives its own title, and may have been there before the board.
    const isCardNamed = live(cardModal).current && cardModal.currentLocationHash !== false
    if (board && !isCardNamed) documentTitleService.updateSubtitle(shownTitle(board), true)
  })
  onScopeDispose(() => documentTitleService.clearSubtitle())
}
