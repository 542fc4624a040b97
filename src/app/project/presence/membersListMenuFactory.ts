/*
 * Builds the menu that lists the members of a workspace with a coloured sign of their presence.
 * `get` returns a spec whose items are computed by `getItems` when the menu asks for them, and
 * whose `watch` names the sources they depend on: members, presence and the connection. Guests are
 * only counted, in one row at the end.
 */
import { combinedWatch, valueWatch, type MenuItemSpec, type MenuSpec } from '@/app/common/menu'
import { _, _n } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import { byShownName, nameOf } from '@/app/user/nameOf'
import type { Project, ProjectMember, UserRef } from '@/services/records'
import './membersMenu.css'

declare module '@/app/registry' {
  interface Services {
    membersListMenuFactory: MembersListMenuFactory
  }
}

type Member = ProjectMember & { user: UserRef }

const [present, absent] = ['#27e642', '#e2e2e2']

/** The people of a workspace, and who of them is here now. */
export class MembersListMenuFactory extends Injectable(
  'baseUrl',
  'connectivity',
  'currentUser',
  'presenceService',
  'projectMemberStore',
  'projectSettingsModal',
) {
  get(project: Project) {
    const offline = valueWatch(() => this.connectivity.offline)
    return {
      config: () => () => this.getItems(project),
      options: {
        classes: 'nav-members-menu',
        watch: combinedWatch(this.projectMemberStore, this.presenceService, offline),
      },
    } satisfies MenuSpec
  }

  /** Without those who are only invited. */
  membersOf(project: Project): Member[] {
    const members = this.projectMemberStore.scopedByProject(project).query().toArray()
    // The type guard lets callers use `user` without checking it again.
    return members.filter((member): member is (typeof members)[number] & Member => !!member.user)
  }

  private getItems(project: Project): MenuItemSpec[] {
    // `membersOf` returns a new array from `filter`, so sorting in place does not disturb anything
    // else.
    const members = this.membersOf(project).sort((a, b) => byShownName(a.user, b.user))
    const count = this.presenceService.nbGuests
    const guests = {
      label: _n('{count}\u00a0guest', '{count} guests', count, { count }),
      img: this.baseUrl.join('/static/img/guest-avatar.png'),
      color: present,
      classes: 'mod-nav-member',
    }
    const manage = {
      label: _('Manage workspace members'),
      icon: 'bi-people-fill',
      offline: false,
      action: () => void this.projectSettingsModal.open(project, 'access'),
    }
    // The entry for managing members and its divider are left out for visitors who are not signed
    // in, and the row of guests when the count is 0.
    return [
      ...(this.currentUser.isAuthenticated() ? [manage, '--' as const] : []),
      ...members.map((member) => this.itemOf(member)),
      ...(count ? [guests] : []),
    ]
  }

  private itemOf({ user, role, is_observer }: Member): MenuItemSpec {
    const { baseUrl, connectivity, currentUser, presenceService } = this
    // Without a connection or a signed-in user, presence cannot be told. The colour is then left
    // undefined, as the grey of `absent` would claim that the person is away.
    const isKnown = !connectivity.offline && currentUser.isAuthenticated()
    return {
      label: nameOf(user),
      small: is_observer ? _('Observer') : role?.name,
      img: baseUrl.join(user.avatar),
      color: isKnown ? (presenceService.isUserConnected(user) ? present : absent) : undefined,
      classes: 'mod-nav-member',
    }
  }
}
