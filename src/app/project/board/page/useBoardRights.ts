/*
 * Derives the scope's editable and editableOnline from the archive state, the user, the screen
 * size and the connection, in an effect that runs again as soon as something it has read changes.
 */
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
      const { is_archived, is_parent_archived } = live(scope.board)
      const isArchived = live(scope.project).is_archived || is_archived || is_parent_archived
      const isOpen = !isArchived && !wayFromGone(scope)
      // The connection is not asked here: offline, a board can stay editable while editableOnline
      // turns false.
      scope.editable = isOpen && live(currentUser).isAuthenticated() && !isReadOnly
      scope.editableOnline = scope.editable && !connectivity.offline
    },
    { flush: 'sync' },
  )
}
