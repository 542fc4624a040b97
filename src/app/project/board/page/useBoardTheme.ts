import { computed, onScopeDispose, watchEffect, type ComputedRef } from 'vue'
import { cssImage } from '@/app/common/safe'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import type { BoardScope } from '../boardScope'
import { boardThemeClass, colorOf } from './boardTheme'

/** Gives the window the title of the board and the colour of its workspace; answers the picture to lie behind it. */
export function useBoardTheme(getScope: () => BoardScope | undefined): ComputedRef<string> {
  const services = useServices()
  const { documentTitleService, interfaceTheme } = services
  const project = computed(() => live(getScope()?.project))

  watchEffect((onCleanup) => {
    if (!project.value) return
    const theme = boardThemeClass(project.value, services)
    interfaceTheme.setPageColor(colorOf(project.value), !project.value.color)
    document.body.classList.add(theme)
    onCleanup(() => document.body.classList.remove(theme))
  })

  watchEffect(() => {
    const board = live(getScope()?.board)
    if (board) documentTitleService.updateSubtitle(board.title, true)
  })
  onScopeDispose(() => documentTitleService.clearSubtitle())

  return computed(() => cssImage(project.value?.image_cover_url))
}
