/*
 * Sends changes of the user to the server, and puts the user that comes back into `currentUser`
 * when the write is done. The prepared `post` is used twice: to send, and within the look-up.
 */
import { ifChanged, orAgain, write } from '@/app/common/records/write'
import { services, type Services } from '@/app/registry'
import type { User } from '@/services/records'

type Changes = Parameters<Services['userService']['update']['prepare']>[0]

/** Changes the user on the server, and then wherever they show. */
export function updateUser(changes: Changes): Promise<User> {
  const { currentUser, userService } = services
  const { post } = userService.update.prepare(changes)
  return write<User>({
    replaces: currentUser,
    send: post,
    lookUp: orAgain(ifChanged<User>(userService.get_info().get, { ...changes }), post),
    done: (user) => currentUser.set(user),
  })
}
