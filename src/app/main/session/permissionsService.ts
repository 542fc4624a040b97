/*
 * Offers the levels for members of an organisation and of a team as two lists with translated
 * texts. Both are getters that build a new array on each read, so the texts are translated at that
 * moment and a change to one result doesn't reach the next.
 */
import { _ } from '@/app/common/translation'

declare module '@/app/registry' {
  interface Services {
    permissionsService: PermissionsService
  }
}

/** A level that a member of an organisation or team can have. */
export interface PermissionLevel {
  /**
   * A number has the same name in both lists: 1 is User, 2 is Manager, 3 is Admin.
   */
  id: number
  name: string
  description: string
}

/** The levels offered where members are managed, in the user's language. */
export class PermissionsService {
  get availableOrgRoles(): PermissionLevel[] {
    return [
      {
        id: 0,
        name: _('Contractor'),
        description: _('Cannot access the team page and has to be explicitely added to each workspace'),
      },
      { id: 1, name: _('User'), description: _('Can join and collaborate on any workspace') },
      {
        id: 2,
        name: _('Manager'),
        description: _(
          'A user who can also manage workspaces, card types, contexts and templates of the team',
        ),
      },
      {
        id: 3,
        name: _('Admin'),
        description: _('A manager who can manage users and access all workspaces'),
      },
      {
        id: 4,
        name: _('Owner'),
        description: _('An admin who can also manage the plan and delete the organization'),
      },
    ]
  }

  /**
   * Contractor (0) and Owner (4) exist only for organisations. Ids therefore differ from positions
   * here: index 0 holds id 1.
   */
  get availableTeamRoles(): PermissionLevel[] {
    return [
      { id: 1, name: _('User'), description: _('Can join and collaborate on any workspace') },
      { id: 2, name: _('Manager'), description: _('A user who can also manage workspaces of the team') },
      {
        id: 3,
        name: _('Admin'),
        description: _('A manager who can manage users and access all workspaces'),
      },
    ]
  }
}
