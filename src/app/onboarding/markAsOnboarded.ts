import { quietly } from '@/app/common/records/write'
import { services } from '@/app/registry'
import type { User } from '@/services/records'

/** Answers whether the server has noted it. A failure is not reported: the step merely comes again. */
export async function markAsOnboarded(step: 'user' | 'project'): Promise<boolean> {
  const { currentUser, userService } = services
  const user = await quietly<User>(userService.mark_as_onboarded(step).post).catch(() => null)
  if (user) currentUser.set(user)
  return !!user
}
