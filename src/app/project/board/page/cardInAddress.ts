import { nextTick } from 'vue'
import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Project } from '@/services/records'

/**
 * Opens the card whose number the address ends with, as in `#/p/spring-launch#12`, also as the user goes back and forward
 * or types another number. A card of another workspace, open over this board, stands there by its id, as in `#card-345`.
 * `#settings` opens the settings.
 */
export function followCardInAddress(screen: Screen, project: Project): void {
  const { cardModal, projectSettingsModal, router } = services
  const { path } = router.currentRoute.value

  function open(hash: string): void {
    // What is mounted inside a hook of the router is injected nothing by its parents.
    if (hash === 'settings') return void nextTick(() => projectSettingsModal.open(project, null, true))
    const [, isOfElsewhere, number] = /^(card-)?(\d+)$/.exec(hash) ?? []
    if (!number) return
    cardModal.toggleDocked(false)
    if (isOfElsewhere) void cardModal.load(Number(number), null, hash, false, true)
    else void cardModal.loadByRef(project, number, null, hash, false, true)
  }

  cardModal.checkLocationHash(open)
  const off = router.afterEach((to, from, failure) => {
    if (!failure && to.path === path && to.hash !== from.hash) cardModal.checkLocationHash(open)
  })
  screen.whenEnded(off)
}
