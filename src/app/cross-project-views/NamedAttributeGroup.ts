import { AttributeGroup } from '@/app/attributes/AttributeGroup'
import { services } from '@/app/registry'
import type { Attribute, Card, Id, OwnerRef } from '@/services/records'

/** The names of what a field comes from, as far as they are known. */
export interface AttributeSource {
  group_type?: string
  model?: string
  project?: string
  owner?: string
}

/** The fields that bear one name. Across workspaces they count as one field. */
export class NamedAttributeGroup extends AttributeGroup {
  constructor(
    readonly name: string,
    fields: Iterable<Attribute> = [],
    readonly label?: string,
  ) {
    super(fields)
  }

  /** Those that a card has. `ids` are those of the fields of its type, if the caller knows them. */
  getCardAvailableAttributes(card: Card, ids?: readonly number[]): Attribute[] {
    const { cardGroupTypeStore, cardModelStore } = services
    return this.toArray().filter((field) => {
      if ('is_dynamic' in field) return true
      if ('auto_group_type_attribute' in field) {
        return cardGroupTypeStore.scopedByCards([card], false).exists(field.group_type_id)
      }
      return ids ? ids.includes(field.id) : cardModelStore.isAttributeAvailableForCard(card, field)
    })
  }

  getAttrSource(field: Attribute): AttributeSource {
    return 'auto_group_type_attribute' in field ? sourceOfContext(field) : sourceOfField(field)
  }
}

const projectOf = (id?: Id | null) => services.projectStore.tryGet(id)

/** Card types don't say what their owner is called; a workspace of that owner does. */
function nameOf(owner?: OwnerRef): string | undefined {
  const owners = services.projectStore
    .query()
    .toArray()
    .map((project) => project.owner)
  return owners.find(({ id, type }) => id === owner?.id && type === owner.type)?.name
}

function sourceOfContext({ group_type_id }: Attribute): AttributeSource {
  const type = services.cardGroupTypeStore.tryGet(group_type_id)
  const users = type?.used_by?.map(projectOf) ?? []
  if (!type?.is_project_specific) return { group_type: type?.name, owner: users.find(Boolean)?.owner.name }
  return { group_type: type.name, project: users[0]?.title, owner: users[0]?.owner.name }
}

function sourceOfField({ model_id }: Attribute): AttributeSource {
  const model = services.cardModelStore.tryGet(model_id)
  if (model?.base_model_type === 'org') return { owner: services.orgStore.tryGet(model.base_model_id)?.name }
  if (model?.base_model_type === 'project') {
    const project = projectOf(model.base_model_id)
    return { project: project?.title, owner: project?.owner.name }
  }
  const project = model?.is_project_specific ? projectOf(model.used_by?.[0]) : undefined
  return { model: model?.name, project: project?.title, owner: nameOf(model?.owner) }
}
