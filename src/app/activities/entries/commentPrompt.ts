import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Id } from '@/services/records'

/** Under which the draft of a new comment is kept. */
export const commentDraftKey = ({ id }: { id: Id }): string => `${id}-comment`

/** What invites the user to comment. */
export function commentPrompt(hasDraft: boolean): string {
  if (hasDraft) return _('Resume your comment editing')
  return services.connectivity.offline
    ? _('Write a comment (will be synchronized when connection is established)')
    : _('Write a comment')
}
