import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'

/** What invites the user to comment. */
export function commentPrompt(hasDraft: boolean): string {
  if (hasDraft) return _('Resume your comment editing')
  return services.connectivity.offline
    ? _('Write a comment (will be synchronized when connection is established)')
    : _('Write a comment')
}
