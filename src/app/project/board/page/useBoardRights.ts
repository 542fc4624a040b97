import { watchEffect } from 'vue'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import type { BoardScope } from '../boardScope'

/** Keeps up to date whether the board may be changed. */
export function useBoardRights(getScope: () => BoardScope | undefined): void {
  const { connectivity, currentUser, screensize } = useServices()
  watchEffect(
    () => {
      const scope = getScope()
      if (!scope) return
      const isReadOnly = screensize.isXS() && !!scope.viewMode?.mobileReadOnly
      scope.editable = !live(scope.project).is_archived && live(currentUser).isAuthenticated() && !isReadOnly
      scope.editableOnline = scope.editable && !connectivity.offline
    },
    { flush: 'sync' },
  )
}
