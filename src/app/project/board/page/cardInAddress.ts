import { nextTick } from 'vue'
import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Project } from '@/services/records'

/**
 * Opens the card whose number the address ends with, as in `#/p/spring-launch#12`, and settles when it has closed. A
 * card of another workspace, open over this board, stands there by its id, as in `#card-345`.
 * `#settings` opens the settings, and settles once they show.
 */
export function openCardInAddress(project: Project): Promise<void> {
  const { cardModal, projectSettingsModal } = services
  return new Promise((settle) => {
    const open = (hash: string) => {
      // What is mounted inside a hook of the router is injected nothing by its parents.
      if (hash === 'settings')
        return settle(nextTick().then(() => projectSettingsModal.open(project, null, true)))
      const [, isOfElsewhere, number] = /^(card-)?(\d+)$/.exec(hash) ?? []
      if (!number) return settle()
      cardModal.toggleDocked(false)
      // It says so already: at the start there is no board yet to tell whose card this is.
      settle(
        isOfElsewhere
          ? cardModal.load(Number(number), null, hash, false, true)
          : cardModal.loadByRef(project, number, null, hash, false, true),
      )
    }
    cardModal.checkLocationHash(open, () => settle())
  })
}

/** A card that shows before its board was read before the room was joined: what others did in between is told to nobody. */
export function rereadCardInAddress(project: Project): void {
  const { cardStoreLoader, router } = services
  const [, ref] = /^#(\d+)$/.exec(router.currentRoute.value.hash) ?? []
  if (ref) cardStoreLoader.loadByRef(project, Number(ref)).catch(() => {})
}

/** Opens and closes cards as the user goes back and forward, or types another number. */
export function followCardInAddress(screen: Screen, project: Project): void {
  const { router } = services
  const { path } = router.currentRoute.value
  const off = router.afterEach((to, _from, failure) => {
    if (!failure && to.path === path) void openCardInAddress(project)
  })
  screen.whenEnded(off)
}
