import { appEvents } from '@/app/common/appEvents'
import { _ } from '@/app/common/translation'
import { write, type OnRefused } from '@/app/common/records/write'
import { Injectable } from '@/app/registry'
import type { Send } from '@/services/apiTypes'
import type { CardGroupType, GroupScope, Id, Project } from '@/services/records'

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

type Done<Result = void> = (result: Result) => void
type Org = { id: number }

/** A group type to create; the server gives it the rest. */
export type NewGroupType = Partial<CardGroupType> & Pick<CardGroupType, 'name' | 'scope'> & { id?: undefined }

const settingsOf = (type: Partial<CardGroupType>) => ({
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
  'project_group_typesService',
  'projectStore',
  'swalService',
) {
  /** Saves all settings of a type, or creates it for an organisation, a workspace or the user. */
  save(
    type: CardGroupType | NewGroupType,
    org?: Org | null,
    project?: Project | null,
    done?: Done<CardGroupType>,
    failed?: OnRefused,
  ): void {
    if (type.id === undefined) this.create(type, org, project, done, failed)
    else this.update(type, settingsOf(type), done, failed)
  }

  /** The object takes over what the server has made of it, and becomes the stored type. */
  create(
    type: NewGroupType,
    org?: Org | null,
    project?: Project | null,
    done?: Done<CardGroupType>,
    failed?: OnRefused,
  ): void {
    const owner = project?.owner.type === 'org' ? project.owner : org
    const values = {
      ...settingsOf(type),
      scope: project && type.scope === 'org' ? 'project' : type.scope,
      org_id: owner?.id,
    }
    const request = project
      ? this.project_group_typesService.create_group_type_in_project.prepare({
          ...values,
          project_id: project.id,
        })
      : this.card_group_typesService.create.prepare(values)
    const save = (answer: CardGroupType) => this.cardGroupTypeStore.upsert(Object.assign(type, answer))
    void write({ send: request.post, save, done, failed })
  }

  update(
    type: Pick<CardGroupType, 'id'>,
    changes: Partial<ReturnType<typeof settingsOf>>,
    done?: Done<CardGroupType>,
    failed?: OnRefused,
  ): void {
    const request = this.card_group_typesService.update.prepare({ ...changes, type_id: type.id })
    const save = (data: CardGroupType) => {
      const oldName = this.cardGroupTypeStore.tryGet(type.id)?.name
      if (oldName !== undefined && oldName !== data.name)
        appEvents.emit('tableColumnsRenamed', data.name, oldName)
      return this.cardGroupTypeStore.upsert(data)
    }
    void write({ send: request.put, save, done, failed })
  }

  changeScope(
    type: Pick<CardGroupType, 'id'>,
    scope: GroupScope,
    groupsToDelete: Id[],
    done?: Done<CardGroupType>,
    failed?: OnRefused,
  ): void {
    const values = { type_id: type.id, scope, groups_to_delete: groupsToDelete }
    this.store(this.card_group_typesService.update.prepare(values).put, done, failed)
  }

  delete(type: Pick<CardGroupType, 'id'>, done?: () => void, failed?: OnRefused): void {
    void write({
      send: this.card_group_typesService.delete(type.id).delete,
      save: () => this.forget(type),
      done,
      failed,
    })
  }

  /** Lets a workspace use a type that is shared. */
  enable(
    type: Pick<CardGroupType, 'id'>,
    project: Pick<Project, 'id'>,
    done?: Done<CardGroupType>,
    failed?: OnRefused,
  ): void {
    const values = { project_id: project.id, type_id: type.id }
    this.store(this.project_group_typesService.enable_group_type.prepare(values).put, done, failed)
  }

  /** Asks first. A type of this workspace alone is deleted, a shared one stays for the others. */
  disableOrDelete(
    type: CardGroupType,
    project: Pick<Project, 'id'>,
    done?: Done<boolean>,
    failed?: OnRefused,
  ): void {
    const warning = _('All groups of this type in the current workspace will be removed.')
    const label = type.is_project_specific ? _('Delete') : _('Disable')
    void this.swalService.confirmDelete(_('Are you sure?'), warning, label, () => {
      const values = { project_id: project.id, type_id: type.id }
      const forget = async (isDeleted: boolean) => {
        // Whatever becomes of that, the type is gone.
        await this.projectStore
          .loader()
          .get.load(project.id)
          .catch(() => {})
        if (isDeleted) this.forget(type)
        else this.forgetIn(project, type)
        done?.(isDeleted)
      }
      const send = this.project_group_typesService.disable_or_delete_group_type.prepare(values).delete
      void write<boolean>({ send, done: (isDeleted) => void forget(isDeleted), failed })
    })
  }

  /** Shows or hides the flow indicators of all groups of a type on a board. */
  toggleAllFlowIndicators(parent: { id: Id }, type: Pick<CardGroupType, 'id'>, show: boolean): void {
    const { cardGroupStore } = this
    const change = () => {
      cardGroupStore.toggleAllFlowIndicators(parent, type, show)
      return () => void cardGroupStore.loader().loadAllOfType(type, parent)
    }
    const values = { card_id: parent.id, type_id: type.id, show }
    void write({
      about: parent,
      change,
      send: this.card_groupsService.toggle_all_flow_indicators.prepare(values).post,
    })
  }

  private store(send: Send, done?: Done<CardGroupType>, failed?: OnRefused): void {
    void write({
      send,
      save: (answer: CardGroupType) => this.cardGroupTypeStore.upsert(answer),
      done,
      failed,
    })
  }

  private forget(type: Pick<CardGroupType, 'id'>): void {
    if (this.cardGroupTypeStore.exists(type.id)) this.cardGroupTypeStore.removeById(type.id)
    this.cardGroupStore.removeAll({ type_id: type.id })
    this.cardStore.clearGroupsAfterGroupTypeDisabled(type)
  }

  private forgetIn(project: Pick<Project, 'id'>, type: Pick<CardGroupType, 'id'>): void {
    const held = this.cardGroupTypeStore.tryGet(type.id)
    const used_by = held?.used_by.filter((id) => id !== project.id)
    if (held) this.cardGroupTypeStore.update(held, { used_by })
    this.cardGroupStore.removeAll({ type_id: type.id })
    this.cardStore.scopedByProject(project).clearGroupsAfterGroupTypeDisabled(type)
  }
}
