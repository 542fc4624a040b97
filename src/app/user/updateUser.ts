import { ifChanged, write } from '@/app/common/records/write'
import { services, type Services } from '@/app/registry'
import type { User } from '@/services/records'

type Changes = Parameters<Services['userService']['update']['prepare']>[0]

/** Changes the user on the server, and then wherever they show. */
export const updateUser = (changes: Changes): Promise<User> =>
  write<User>({
    send: services.userService.update.prepare(changes).post,
    lookUp: ifChanged(services.userService.get_info().get, { ...changes }),
    done: (user) => services.currentUser.set(user),
  })
