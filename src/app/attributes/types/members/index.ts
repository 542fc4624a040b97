/*
 * Describes the field that lists people, and how cards are grouped and filtered by them. Groups
 * and filter choices both start from the project's member store and pass through `usersOf`, which
 * drops members without a user and sorts the rest by name. The groups are refreshed by watching
 * that store, while the filters are read from it at each request. Groups carry the user's id as
 * their value; filter terms are built from the username.
 */
import type { MenuItemSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { fieldTerm, heldTerm, personTerm, plainPersonTerm, roleTerm } from '@/app/common/vql'
import { services } from '@/app/registry'
import { byShownName, nameOf } from '@/app/user/nameOf'
import type { ProjectMember, UserRef } from '@/services/records'
import type { AttributeTypeDescriptor } from '../../descriptor'
import { idOf, popBy } from '../../values'

/** Without those who were only invited. */
const usersOf = (members: Iterable<ProjectMember>): UserRef[] =>
  [...members].flatMap(({ user }) => user ?? []).sort(byShownName)

export const attributeTypeMembers: AttributeTypeDescriptor<'members'> = {
  name: 'members',
  get title() {
    return _('Members')
  },
  get description() {
    return _('List of members')
  },
  icon: 'users',
  important: true,
  groupable: true,
  filterable: true,
  batchable: true,
  copyable: true,
  arrayValue: true,
  widgetDirective: () => import('./AttributeTypeMembers.vue'),
  editorDirective: () => import('./AttributeTypeMembersEditor.vue'),
  editorOptions: { async: true },
  getReprWidgets: (_object, entry, { name }) =>
    (entry?.value as UserRef[]).map((user) => ({
      type: 'avatar',
      value: services.baseUrl.join(user.avatar),
      aggregate: 'members',
      tooltip: `${nameOf(user)} (${name})`,
    })),
  formatValueItemToServer: idOf,
  // The action supplies a bare id, but the value is a list of users: 7 becomes [{ id: 7 }].
  formatValueFromAutoAction: (id) => [{ id }],
  popValue: popBy(idOf),
  // A person may be given by display name, username or id. Nothing is converted, so the id 7 does
  // not match the text "7". An empty field matches nobody.
  equals: ({ value }, wanted) =>
    ((value ?? []) as UserRef[]).some((user) =>
      [user.display_name, user.username, user.id].includes(wanted as never),
    ),
  isGroupByStoreAppendable: () => true,
  groupByChoiceFormatter(choice) {
    const user = choice as UserRef
    return [plainPersonTerm(user.username), nameOf(user)]
  },
  fillCardGroupByStore(board, model, field, store) {
    if (!board) return
    const { attributeTypesUtils, projectMemberStore, projectStore } = services
    const members = projectMemberStore.scopedByProject(projectStore.getForCard(board))
    // Clearing comes first, or each run would add everybody once more; the transaction holds the
    // clearing and the refilling together. What `watchAll` returns is handed on to the caller.
    return members.watchAll(() => {
      store.transaction(() => {
        store.clear()
        for (const user of usersOf(members.query())) {
          const group = attributeTypesUtils.createDynamicGroupForAttribute(store, board, model, field, {
            value: user.id,
            title: nameOf(user),
            supportsAppend: true,
          })
          Object.assign(group, { avatar: user.avatar })
        }
      })
    })
  },
  getFilters(project, { name }, append) {
    const items: MenuItemSpec[] = [
      { label: _('No one'), action: () => append(fieldTerm(name, '=', 'empty')) },
      { label: '@me', action: () => append(heldTerm('@me', name)) },
    ]
    // Without a project there are no members to offer, so just the two general filters remain.
    if (!project) return items
    const members = services.projectMemberStore.scopedByProject(project).query().toArray()
    // Keyed by id, so a role that several members share is offered once. Members without a user
    // add no role.
    const roles = new Map(members.flatMap(({ user, role }) => (user && role ? [[role.id, role.name]] : [])))
    items.push({ label: '--' }, { subheader: _('Members') })
    for (const user of usersOf(members)) {
      items.push({ label: nameOf(user), action: () => append(heldTerm(personTerm(user.username), name)) })
    }
    if (roles.size) items.push({ label: '--' }, { subheader: _('Roles') })
    for (const role of [...roles.values()].sort((a, b) => a.localeCompare(b))) {
      items.push({ label: role, action: () => append(heldTerm(roleTerm(role), name)) })
    }
    return items
  },
}
