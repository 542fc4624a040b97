import { watchEffect } from 'vue'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import type { BoardScope } from '../boardScope'
import { wayFromGone } from './wayFromGone'

/** Keeps up to date whether the board may be changed. */
export function useBoardRights(getScope: () => BoardScope | undefined): void {
  const { connectivity, currentUser, screensize } = useServices()
  watchEffect(
    () => {
      const scope = getScope()
      if (!scope) return
      const isReadOnly = screensize.isXS() && !!scope.viewMode?.mobileReadOnly
      const isOpen = !live(scope.project).is_archived && !wayFromGone(scope)
      scope.editable = isOpen && live(currentUser).isAuthenticated() && !isReadOnly
      scope.editableOnline = scope.editable && !connectivity.offline
    },
    { flush: 'sync' },
  )
}
