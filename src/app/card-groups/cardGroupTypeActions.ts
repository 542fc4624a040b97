/*
 * Sends changes of group types to the server and carries the answers into the stores. Each method
 * prepares a request and hands it to `write`, together with a `save` for the answer or, for the
 * flow indicators, a local `change`. Many also pass a way to find out from the server whether the
 * change is already there. When a type goes, its groups and the cards' memberships in them have to
 * go as well; `forget` and `forgetIn` do this across three stores.
 */
import { appEvents } from '@/app/common/appEvents'
import { _ } from '@/app/common/translation'
import { foundIn, sendAgain, sendOnce, sendRemoval } from '@/app/common/records/sendOnce'
import { ifChanged, ifGone, write } from '@/app/common/records/write'
import { Injectable } from '@/app/registry'
import type { Send } from '@/services/apiTypes'
import type { CardGroupType, GroupScope, Id, Project } from '@/services/records'
import { Matchers } from '@/store'

declare module '@/app/registry' {
  interface Services {
    cardGroupTypeActions: CardGroupTypeActions
  }
}
declare module '@/app/common/appEvents' {
  interface AppEvents {
    /** A field or group type has another name. Tables keep their settings by name. */
    tableColumnsRenamed: [name: string, oldName: string]
  }
}

type Org = { id: number }

/** A group type to create; the server gives it the rest. */
export type NewGroupType = Partial<CardGroupType> & Pick<CardGroupType, 'name' | 'scope'> & { id?: undefined }

/**
 * Gaps become null or false, so that a type just typed in and the same type from the server
 * compare as equal. `create` uses it both for the values it sends and for that comparison.
 */
export const settingsOf = (type: Partial<CardGroupType>) => ({
  name: type.name,
  singular_name: type.singular_name ?? null,
  plural_name: type.plural_name ?? null,
  description: type.description ?? null,
  icon: type.icon ?? null,
  one_group_per_card: type.one_group_per_card ?? false,
  auto_random_color: type.auto_random_color ?? false,
  auto_assign_period: type.auto_assign_period ?? null,
})

/** Writes group types. Nothing changes here before the server has answered. */
export class CardGroupTypeActions extends Injectable(
  'card_group_typesService',
  'card_groupsService',
  'cardGroupStore',
  'cardGroupTypeStore',
  'cardStore',
  'organizationsService',
  'project_group_typesService',
  'projectStore',
  'swalService',
  'userService',
) {
  /**
   * Creates a type for an organisation, a workspace or the user. The object takes over what the server has made of it,
   * and becomes the stored type.
   */
  create(type: NewGroupType, org?: Org | null, project?: Project | null): Promise<CardGroupType> {
    // A workspace owned by an organisation decides the owner; otherwise the given `org` counts,
    // and without one there is no `org_id`. A type with org scope that is created in a workspace
    // is sent with project scope instead.
    const owner = project?.owner.type === 'org' ? project.owner : org
    const values = {
      ...settingsOf(type),
      scope: project && type.scope === 'org' ? 'project' : type.scope,
      org_id: owner?.id,
    }
    const { create_group_type_in_project, list_group_types_in_project } = this.project_group_typesService
    // Picks two requests that belong together: the one that creates, and the one that lists the
    // types of the same place. If they didn't match, the search below would look for the new type
    // where it can't be.
    const [{ post }, { get }] = project
      ? [
          create_group_type_in_project.prepare({ ...values, project_id: project.id }),
          list_group_types_in_project(project.id),
        ]
      : [
          this.card_group_typesService.create.prepare(values),
          owner ? this.organizationsService.list_group_types(owner.id) : this.userService.list_group_types(),
        ]
    // `of` names the place by workspace and owner, so equal types in two workspaces aren't taken
    // for one. `find` goes through the list fetched by `get` and compares the settings, as the new
    // type has no id yet to look for.
    const send = sendOnce(post, {
      makes: 'context',
      of: `${project?.id} ${owner?.id}`,
      known: this.cardGroupTypeStore.query(),
      find: foundIn<CardGroupType>(get, settingsOf(type), settingsOf),
    })
    const save = (answer: CardGroupType) => this.cardGroupTypeStore.upsert(Object.assign(type, answer))
    return write({ send, save })
  }

  update(
    type: Pick<CardGroupType, 'id'>,
    changes: Partial<ReturnType<typeof settingsOf>>,
  ): Promise<CardGroupType> {
    const request = this.card_group_typesService.update.prepare({ ...changes, type_id: type.id })
    const save = (data: CardGroupType) => {
      // Has to be read before `upsert` puts the new name in. A type that isn't held has no old
      // name to report, so no event is sent. Renaming "Sprint" to "Cycle" emits "Cycle" first,
      // then "Sprint".
      const oldName = this.cardGroupTypeStore.tryGet(type.id)?.name
      if (oldName !== undefined && oldName !== data.name)
        appEvents.emit('tableColumnsRenamed', data.name, oldName)
      return this.cardGroupTypeStore.upsert(data)
    }
    // Compares only the fields in `changes`, so other settings of the type don't matter.
    const lookUp = ifChanged<CardGroupType>(this.card_group_typesService.get(type.id).get, changes)
    return write({ send: request.put, lookUp, save })
  }

  changeScope(
    type: Pick<CardGroupType, 'id'>,
    scope: GroupScope,
    groupsToDelete: Id[],
  ): Promise<CardGroupType> {
    const values = { type_id: type.id, scope, groups_to_delete: groupsToDelete }
    // Only the scope serves to recognise the change; the groups to delete are part of the request
    // but not of the type.
    return this.store(type, this.card_group_typesService.update.prepare(values).put, { scope })
  }

  delete(type: Pick<CardGroupType, 'id'>): Promise<void> {
    return write({
      send: sendRemoval(this.card_group_typesService.delete(type.id).delete),
      // The groups and memberships are dropped only with the server's answer.
      save: () => this.forget(type),
    })
  }

  /** Lets a workspace use a type that is shared. */
  enable(type: Pick<CardGroupType, 'id'>, project: Pick<Project, 'id'>): Promise<CardGroupType> {
    const values = { project_id: project.id, type_id: type.id }
    const { put } = this.project_group_typesService.enable_group_type.prepare(values)
    // Other workspaces may use the type too, so the check is that `used_by` contains this one, not
    // that the list equals something.
    return this.store(type, put, { used_by: Matchers.contains(project.id) })
  }

  /** Asks first. A type of this workspace alone is deleted, a shared one stays for the others. */
  async disableOrDelete(type: CardGroupType, project: Pick<Project, 'id'>): Promise<void> {
    const warning = _('All groups of this type in the current workspace will be removed.')
    const label = type.is_project_specific ? _('Delete') : _('Disable')
    // If the promise rejects, the method ends here and nothing is sent.
    await this.swalService.confirmDelete(_('Are you sure?'), warning, label)
    const values = { project_id: project.id, type_id: type.id }
    const { disable_or_delete_group_type, list_group_types_in_project } = this.project_group_typesService
    // True means the type is deleted altogether, false that only this workspace gave it up. When
    // the answer comes from looking at the workspace's list, that list can't tell the two apart,
    // so `is_project_specific` supplies the value.
    const isDeleted = await write<boolean>({
      send: sendRemoval(
        disable_or_delete_group_type.prepare(values).delete,
        () => true,
        ifGone(
          list_group_types_in_project(project.id).get,
          ({ id }: CardGroupType) => id === type.id,
          type.is_project_specific,
        ),
      ),
    })
    // Whatever becomes of that, the type is gone.
    await Promise.allSettled([this.projectStore.loader().get.load(project.id)])
    // Waits until the workspace has been loaded again, or that has failed, before the type leaves
    // the stores.
    if (isDeleted) this.forget(type)
    else this.forgetIn(project, type)
  }

  /** Shows or hides the flow indicators of all groups of a type on a board. */
  toggleAllFlowIndicators(
    parent: { id: Id },
    type: Pick<CardGroupType, 'id'>,
    show: boolean,
  ): Promise<unknown> {
    const { cardGroupStore } = this
    // Sets the flags in the store and returns the way back. That way loads the groups again rather
    // than setting `!show`, since they may have differed from each other before.
    const change = () => {
      cardGroupStore.toggleAllFlowIndicators(parent, type, show)
      return () => void cardGroupStore.loader().loadAllOfType(type, parent)
    }
    const values = { card_id: parent.id, type_id: type.id, show }
    return write({
      about: parent,
      change,
      send: sendAgain(this.card_groupsService.toggle_all_flow_indicators.prepare(values).post),
    })
  }

  /**
   * The common path of `changeScope` and `enable`. `changes` isn't sent, it only describes what
   * the type looks like once the request has worked.
   */
  private store({ id }: Pick<CardGroupType, 'id'>, send: Send, changes: object): Promise<CardGroupType> {
    return write({
      send,
      lookUp: ifChanged<CardGroupType>(this.card_group_typesService.get(id).get, changes),
      save: (answer) => this.cardGroupTypeStore.upsert(answer),
    })
  }

  private forget(type: Pick<CardGroupType, 'id'>): void {
    // The type may not be held, but its groups and memberships are cleared in either case.
    if (this.cardGroupTypeStore.exists(type.id)) this.cardGroupTypeStore.removeById(type.id)
    this.cardGroupStore.removeAll({ type_id: type.id })
    this.cardStore.clearGroupsAfterGroupTypeDisabled(type)
  }

  private forgetIn(project: Pick<Project, 'id'>, type: Pick<CardGroupType, 'id'>): void {
    const held = this.cardGroupTypeStore.tryGet(type.id)
    // With `used_by` [1, 2], giving it up in workspace 1 leaves [2], so the type stays in the
    // store for workspace 2.
    const used_by = held?.used_by.filter((id) => id !== project.id)
    if (held) this.cardGroupTypeStore.update(held, { used_by })
    this.cardGroupStore.removeAll({ type_id: type.id })
    // Narrowed to this workspace, so cards elsewhere keep their memberships.
    this.cardStore.scopedByProject(project).clearGroupsAfterGroupTypeDisabled(type)
  }
}
