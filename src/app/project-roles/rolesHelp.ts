/*
 * Gives the help text on roles, translated at each call.
 */
import { _ } from '@/app/common/translation'

export const rolesHelp = (): string =>
  _(
    'Roles allow you to limit which user can interact with which parts of your workspaces. Built-in roles are provided by Morvane and cannot be modified.',
  )
