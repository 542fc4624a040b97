/*
 * Decides what the current user may do in a project, from the project's `user_permissions`. Most
 * questions name an object type and actions and end in `isAllowedInProject`, which lets product
 * administrators pass and otherwise searches the records. Moving cards into groups is answered
 * from a list of groups instead, and the answers on group types, on fields of that kind and on
 * sorting build on it. The functions of permissionRecords are also offered as they are, for code
 * that has records of its own.
 */
import { live } from '@/app/live'
import { Injectable } from '@/app/registry'
import type { Attribute, CardComment, CardGroupType, Id, PermissionObject, Project } from '@/services/records'
import * as records from './permissionRecords'
import type { Actions, ObjectId } from './permissionRecords'

declare module '@/app/registry' {
  interface Services {
    rolePermissions: RolePermissions
  }
}

type ProjectRef = Pick<Project, 'id' | 'user_permissions'>

/** What a board is grouped by, as far as rights go. */
interface GroupBy {
  getGroupType(andFromAttribute: true): Pick<CardGroupType, 'id'> | null | undefined
  getAttribute(): Pick<Attribute, 'id'> | null | undefined
}

/**
 * All three must be granted together: a user who may only EDIT card models does not get the
 * settings button through them.
 */
const all: Actions = ['CREATE', 'EDIT', 'DELETE']

/**
 * Answers whether the user may do something: ask before offering it. The server judges every write by itself.
 * Components that ask are drawn again when the rights change.
 */
export class RolePermissions extends Injectable('cardGroupStore', 'currentUser') {
  /**
   * These plain functions judge only the records they are given. Unlike the methods below, they
   * know nothing of the product administrator.
   */
  readonly isAllowed = records.isAllowed
  readonly isAllowedFuzzy = records.isAllowedFuzzy
  readonly matchingPerm = records.matchingPerm
  readonly matchingPerms = records.matchingPerms
  readonly equals = records.equals
  readonly overrideActions = records.overrideActions
  readonly override = records.override
  readonly getSpecificPerms = records.getSpecificPerms
  readonly isOverriden = records.isOverriden
  readonly filterPermissionsForObject = records.filterPermissionsForObject

  isAllowedInProject(
    project: ProjectRef,
    objectType: PermissionObject,
    actions: Actions,
    objectId?: ObjectId,
  ): boolean {
    // `isAllowed` does not compare project ids, so `user_permissions` must already be the records
    // that apply to this project. Where they are missing, everyone but a product administrator is
    // refused.
    const { id, user_permissions } = live(project)
    return this.isProductAdmin || records.isAllowed(user_permissions, objectType, id, objectId, actions)
  }

  /**
   * One of the actions on one object is enough. With MOVE_CARDS granted on group 3 alone this is
   * true, while `isAllowedInProject` without an object id is false.
   */
  isAllowedInProjectFuzzy(project: ProjectRef, objectType: PermissionObject, actions: Actions): boolean {
    const { id, user_permissions } = live(project)
    return this.isProductAdmin || records.isAllowedFuzzy(user_permissions, objectType, id, actions)
  }

  /** Whether the settings have a panel for the user. */
  isSettingsButtonVisible(project: ProjectRef): boolean {
    return (
      this.canManageSettings(project) ||
      this.canManageMembers(project) ||
      this.canManageAttributes(project) ||
      this.canManageRecurring(project) ||
      this.canManagePIIData(project) ||
      this.isAllowedInProject(project, 'card_model', all) ||
      this.isAllowedInProject(project, 'card_group_type', all)
    )
  }

  /**
   * The object asked about is the parent card, though the type is 'project': a record with that
   * card's id decides before the general one.
   */
  canCreateSubBoards(project: ProjectRef, parentCardId: Id): boolean {
    return this.isAllowedInProject(project, 'project', 'MANAGE_SUB_BOARDS', parentCardId)
  }

  /** With a group, also whether cards may enter it. */
  canAddCard(project: ProjectRef, groupId?: Id | null): boolean {
    // Without a group the first condition is skipped. With one, both rights are needed: MOVE_CARDS
    // on the group and CREATE on cards in general.
    return (
      (!groupId || this.isAllowedInProject(project, 'card_group', 'MOVE_CARDS', groupId)) &&
      this.isAllowedInProject(project, 'card', 'CREATE')
    )
  }

  /**
   * A card's own record replaces the general one and is not added to it. If it lists only EDIT,
   * the answer is no, even where the role grants both actions.
   */
  canEditCard(project: ProjectRef, cardId: Id): boolean {
    return this.isAllowedInProject(project, 'card', ['EDIT', 'SWITCH_MODEL'], cardId)
  }

  canArchiveCard(project: ProjectRef, cardId: Id): boolean {
    return this.isAllowedInProject(project, 'card', 'ARCHIVE', cardId)
  }

  canDeleteCard(project: ProjectRef, cardId: Id): boolean {
    return this.isAllowedInProject(project, 'card', 'DELETE', cardId)
  }

  canCreateComment(project: ProjectRef): boolean {
    return this.isAllowedInProject(project, 'card_comment', 'CREATE')
  }

  canCreateLog(project: ProjectRef): boolean {
    return this.isAllowedInProject(project, 'card_log', 'CREATE')
  }

  canAddGroup(project: ProjectRef): boolean {
    return this.isAllowedInProject(project, 'card_group', 'CREATE')
  }

  canEditGroup(project: ProjectRef, groupId: Id): boolean {
    return this.isAllowedInProject(project, 'card_group', 'EDIT', groupId)
  }

  canDeleteGroup(project: ProjectRef, groupId: Id): boolean {
    return this.isAllowedInProject(project, 'card_group', 'DELETE', groupId)
  }

  canOpenGroupActionsMenu(project: ProjectRef, groupId: Id): boolean {
    return (
      this.canEditGroup(project, groupId) ||
      this.canDeleteGroup(project, groupId) ||
      this.isAllowedInProject(project, 'card_group', 'MOVE_CARDS')
    )
  }

  /**
   * Passes the project's id as the object, so a record about this very project comes before one
   * that names no object. The other questions about the project as a whole do the same.
   */
  canManageSettings(project: ProjectRef): boolean {
    return this.isAllowedInProject(project, 'project', 'OPTIONS', project.id)
  }

  canManageAttributes(project: ProjectRef): boolean {
    return this.isAllowedInProject(project, 'project', 'MANAGE_ATTRIBUTES', project.id)
  }

  canManageViews(project: ProjectRef): boolean {
    return this.isAllowedInProject(project, 'project', 'MANAGE_SHARED_VIEWS', project.id)
  }

  canManageRecurring(project: ProjectRef): boolean {
    return this.isAllowedInProject(project, 'project', 'MANAGE_RECURRING', project.id)
  }

  canManagePIIData(project: ProjectRef): boolean {
    return this.isAllowedInProject(project, 'project', 'MANAGE_PII_DATA', project.id)
  }

  canImportData(project: ProjectRef): boolean {
    return this.isAllowedInProject(project, 'project', 'IMPORT_DATA', project.id)
  }

  canExportData(project: ProjectRef): boolean {
    return this.isAllowedInProject(project, 'project', 'EXPORT_DATA', project.id)
  }

  canManageMembers(project: ProjectRef): boolean {
    return this.isAllowedInProject(project, 'project', 'ACCESS', project.id)
  }

  /** Whether the user may fill in the field. Nobody writes the state and the workspace of a card as fields. */
  canEditAttribute(
    project: ProjectRef | null | undefined,
    { id, type, group_type_id }: Pick<Attribute, 'id' | 'type' | 'group_type_id'>,
  ): boolean {
    // Comes before any question about rights, so these fields stay closed to product
    // administrators too.
    if (!project || type === '__project__' || type === '__state__') return false
    // A field of type 'group_type' needs two rights: EDIT on the field, and leave to move cards in
    // some group of its type. For other types the first is enough.
    return (
      this.isAllowedInProject(project, 'attribute', 'EDIT', id) &&
      (type !== 'group_type' || this.canMoveCardsInThisGroupType(project, group_type_id))
    )
  }

  canEditSomeAttributes(
    project: ProjectRef | null | undefined,
    fields?: readonly Attribute[] | null,
  ): boolean {
    // A missing or empty list gives false, as does a missing project.
    return !!fields?.some((field) => this.canEditAttribute(project, field))
  }

  /** For one comment, or (without it) for comments in general. */
  getActionsForCardComment(project: ProjectRef, comment?: Pick<CardComment, 'user'> | null): string[] {
    // Asks without a comment's id, so records about single comments have no say.
    const may = (action: 'CREATE' | 'DELETE' | 'DELETE_MINE' | 'EDIT') =>
      this.isAllowedInProject(project, 'card_comment', action)
    const actions: string[] = []
    // The rights on one's own comments count if the comment is the user's, or if none is given.
    // User 1 with CREATE and DELETE_MINE gets 'edit_temporarily' and 'delete' on a comment by user
    // 1, and neither on one by user 2.
    if (!comment || comment.user.id === this.currentUser.id) {
      if (may('CREATE')) actions.push('edit_temporarily')
      // Without a comment the answer must still say that only one's own may go, hence the other
      // name.
      if (may('DELETE_MINE')) actions.push(comment ? 'delete' : 'delete_mine')
    }
    if (may('EDIT')) actions.push('edit', 'pin')
    if (may('DELETE')) actions.push('delete')
    return actions
  }

  getActionsForCardLog(project: ProjectRef): string[] {
    // DELETE includes the user's own logs, so 'delete_mine' is not offered beside it.
    if (this.isAllowedInProject(project, 'card_log', 'DELETE')) return ['delete']
    return this.isAllowedInProject(project, 'card_log', 'DELETE_MINE') ? ['delete_mine'] : []
  }

  getActionsForCardActivities(project: ProjectRef): string[] {
    // The prefixes keep equal names apart, such as 'comments:delete' and 'logs:delete'. No comment
    // is passed, so the first part holds the answers for comments in general.
    return [
      ...this.getActionsForCardComment(project).map((action) => `comments:${action}`),
      ...this.getActionsForCardLog(project).map((action) => `logs:${action}`),
    ]
  }

  /** Whether cards may be moved in some group of the type. */
  canMoveCardsInThisGroupType(project: ProjectRef, groupTypeId: Id | null | undefined): boolean {
    const groups = this.getGroupsEnablingCardMoving(project)
    // A boolean holds for groups of every type; only a list of ids has to be matched with types
    // through the store.
    if (typeof groups === 'boolean') return groups
    // With groups 3 and 99 allowed and only 3 known, of type 7, the answer is yes for type 7 and
    // no for type 8. Type ids are compared strictly, not as strings like object ids.
    return groups.some((id) => this.cardGroupStore.tryGet(id)?.type_id === groupTypeId)
  }

  canSortGroupBy(project: ProjectRef, groupBy: GroupBy): boolean {
    const groupType = groupBy.getGroupType(true)
    // A board may be grouped by a group type, a field, both or neither. Each one present must pass
    // its own check, and with neither the answer is yes.
    if (groupType && !this.canMoveCardsInThisGroupType(project, groupType.id)) return false
    const field = groupBy.getAttribute()
    return !field || this.isAllowedInProject(project, 'attribute', 'EDIT', field.id)
  }

  /** The groups into which cards may be moved: all (true), none (false) or those with these ids. */
  getGroupsEnablingCardMoving(project: ProjectRef): boolean | Id[] {
    const { user_permissions } = live(project)
    // Has to precede the check for missing records, or a product administrator would be refused in
    // a project without any.
    if (this.isProductAdmin) return true
    if (!user_permissions) return false
    const ids = user_permissions
      .filter(({ object_type, actions }) => object_type === 'card_group' && actions.includes('MOVE_CARDS'))
      .map(({ object_id }) => object_id)
    // A record without an object stands for all groups, so ids of null and 3 give true, while 3
    // and 99 are returned as a list. If no record grants the action the result is an empty list,
    // not false, so callers must not test it for truth.
    return ids.some((id) => !id) || (ids as Id[])
  }

  /**
   * Read anew for each question and not kept, so a changed flag counts from the next question on.
   */
  private get isProductAdmin(): boolean {
    return !!live(this.currentUser).is_morvane_admin
  }
}
