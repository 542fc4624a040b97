import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Project } from '@/services/records'

/** Opens the card whose number the address ends with, as in `#/p/spring-launch#12`. Settles when it has closed. */
export function openCardInAddress(project: Project): Promise<void> {
  const { cardModal } = services
  return new Promise((settle) => {
    const open = (hash: string) => {
      if (!/^\d+$/.test(hash)) return settle()
      cardModal.toggleDocked(false)
      settle(cardModal.loadByRef(project, hash, null, true, false, true))
    }
    cardModal.checkLocationHash(open, () => settle())
  })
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
