/*
 * Holds group types and narrows them down by workspace, owner, card or name. The scopes build on
 * each other: nearly all start from `scopedWithAttribute`, which leaves out the types that hold a
 * field's choices unless the caller asks for them. The loader fetches types from the place they
 * belong to, which may be a workspace, an organisation or the user. It can also fetch the groups
 * of a type, but leaves those to the loader of `cardGroupStore`.
 */
import { withServices } from '@/app/registry'
import type { Attribute, Card, CardGroup, CardGroupType, Id, OwnerRef, Project } from '@/services/records'
import { Store, StoreLoader, type StoreResults } from '@/store'

/** A group type in the dress of a field, for screens that list both. Its id is negative, as no field's is. */
export type GroupTypeAttribute = Attribute & { auto_group_type_attribute: true; is_project_specific: boolean }

type ProjectRef = Pick<Project, 'id'>

/**
 * The kinds of groups ("contexts"). Types with an `attribute_id` hold the choices of a field; `withAttribute` lets
 * them in.
 */
export class CardGroupTypeStore extends withServices(
  Store<CardGroupType, CardGroupTypeStoreLoader>,
  'cardModelStore',
  'vqlUtils',
) {
  override typeName = 'cardGroupType'

  scopedWithAttribute(withAttribute = false): this {
    // The loose comparison takes null and undefined alike as "no field".
    return withAttribute ? this.scoped({}) : this.scoped({ attribute_id: (id) => id == null })
  }

  scopedByEnabled(project: ProjectRef, withAttribute?: boolean): this {
    return this.scopedByProjects([project], withAttribute)
  }

  /** A field's choices are only for cards that have the field. */
  scopedByAvailableForCard(project: ProjectRef, card: Card, withAttribute = false): this {
    const enabled = this.scopedByEnabled(project, withAttribute)
    // Without field types there is nothing left to check against the card.
    if (!withAttribute) return enabled
    return enabled.scoped({
      attribute_id: (id) => {
        if (id == null) return true
        const field = this.cardModelStore.getAttribute(id)
        // Fields of a base model are for any card, others only for cards of the same model. A type
        // whose field isn't known is left out.
        return !!field && (field.model_is_base === true || field.model_id === card.model_id)
      },
    })
  }

  scopedByCards(cards: readonly Card[], withAttribute?: boolean): this {
    return this.scopedByProjects(
      cards.map(({ project_id }) => ({ id: project_id })),
      withAttribute,
    )
  }

  scopedByProjects(projects: readonly ProjectRef[], withAttribute?: boolean): this {
    // Several cards often share a workspace, and the set folds the repeats. Without any workspace
    // no type matches.
    const ids = new Set(projects.map(({ id }) => id))
    return this.scopedWithAttribute(withAttribute).scoped({
      used_by: (usedBy) => !!usedBy?.some((id) => ids.has(id)),
    })
  }

  scopedByOrg(org: { id: number; type?: OwnerRef['type'] }, withAttribute?: boolean): this {
    const { id, type = 'org' } = org
    return this.scopedWithAttribute(withAttribute).scoped({
      // The id alone won't do, as a user and an organisation can have the same number.
      owner: (owner) => owner?.id === id && owner.type === type,
    })
  }

  scopedByProjectOwner({ owner }: Pick<Project, 'owner'>, withAttribute?: boolean): this {
    // Passes the owner's own type along, so this works for workspaces of users as well.
    return this.scopedByOrg(owner, withAttribute)
  }

  queryByName(project: ProjectRef, name: string, withAttribute?: boolean): StoreResults<CardGroupType> {
    return this.scopedByEnabled(project, withAttribute).scopedByName(name).query()
  }

  /** Letter case and blanks don't count. */
  scopedByName(name: string): this {
    // A type held without a name matches nothing.
    return this.scoped({ name: (held) => held !== undefined && this.vqlUtils.nameMatch(held, name) })
  }

  /**
   * Type 7 becomes a field with id -7 and keeps the 7 in `group_type_id`, which leads back to the
   * real type.
   */
  asAttributes(): GroupTypeAttribute[] {
    return this.query()
      .toArray()
      .map(({ id, name, is_project_specific }) => ({
        type: 'group_type',
        id: -id,
        name,
        container: '',
        group_type_id: id,
        auto_group_type_attribute: true,
        is_project_specific,
      }))
  }
}

export class CardGroupTypeStoreLoader extends withServices(
  StoreLoader<CardGroupTypeStore>,
  'card_group_typesService',
  'cardGroupStore',
  'organizationsService',
  'project_group_typesService',
  'userService',
) {
  /** Types that belong to no workspace are asked for without one. */
  get = this._getter((access, project: ProjectRef | null | undefined, id: number) =>
    project?.id
      ? access(id, this.project_group_typesService.get_group_type, { project_id: project.id, type_id: id })
      : access(id, this.card_group_typesService.get, { type_id: id }),
  )

  loadAllForProject(project: ProjectRef) {
    return this._loadMany(this.project_group_typesService.list_group_types_in_project, {
      project_id: project.id,
    })
  }

  loadAllForProjectOwner({ owner }: Pick<Project, 'owner'>) {
    // An owner that isn't an organisation is taken as the user, and that request carries no id.
    return owner.type === 'org' ? this.loadAllForOrg(owner) : this.loadAllForUser()
  }

  loadAllForOrg(org: { id: number }) {
    return this._loadMany(this.organizationsService.list_group_types, { org_id: org.id })
  }

  loadAllForUser() {
    return this._loadMany(this.userService.list_group_types, {})
  }

  loadAllGroups({ id }: { id: Id }): Promise<CardGroup[]> {
    // Goes through the groups' loader so that they end up in `cardGroupStore`, with any missing
    // types loaded first.
    const groups = this.cardGroupStore.loader()
    return groups._loadMany(this.card_group_typesService.get_groups, { type_id: id })
  }
}
