/*
 * Shows refused writes by label in an error alert and turns the user's answer into a boolean; the
 * sync menu uses the same bullet list when it asks before deleting.
 */
import { _ } from '@/app/common/translation'
import type { Services } from '@/app/registry'
import type { WaitingWrite } from './waitingWrites'

export const labelLines = (writes: WaitingWrite[]): string =>
  writes.map(({ label }) => `• ${label}`).join('\n')

/** Says what the server has refused. Answers whether the user wants it tried again. */
export async function reportRefused(
  { swalService }: Pick<Services, 'swalService'>,
  refused: WaitingWrite[],
  offersRetry: boolean,
): Promise<boolean> {
  const answer = swalService._({
    title: _('Error during synchronization'),
    text: `${_('The following items failed to synchronized:')}\n${labelLines(refused)}`,
    type: 'error',
    ofApplication: true,
    ...(offersRetry && { showCancelButton: true, confirmButtonText: _('Try again') }),
  })
  // A dialog that rejects counts as no, and without a retry button even a confirmed alert answers
  // false.
  return !!(await answer.catch(() => false)) && offersRetry
}
