import { closeNewest, watchBackGesture } from '@/app/common/layers/closing'
import type { Services } from '@/app/registry'
import { bridge } from './bridge'

/** Android's "Back" closes what lies over the page, else goes back, and leaves the application from its first page. */
export function followBackGesture({ router }: Services): void {
  // A browser goes back by itself when nothing is open.
  if (!bridge.onBack) return watchBackGesture()
  bridge.onBack((canGoBack) => {
    if (closeNewest()) return true
    // What came before the home screen was somebody's who has signed out.
    if (!canGoBack || router.currentRoute.value.name === 'home') return false
    router.back()
    return true
  })
}
