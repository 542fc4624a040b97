import { AttributeGroup } from '@/app/attributes/AttributeGroup'
import { loadChoices, type OnChoices } from '@/app/attributes/loadChoices'
import type { FieldOwner } from '@/app/attributes/descriptor'
import { byPosition } from '@/app/attributes/sortAttributes'
import { UUIDGenerator } from '@/app/common/browser/UUIDGenerator'
import { services } from '@/app/registry'
import type { Attribute, ProjectLogType } from '@/services/records'

const isNew = ({ id }: Attribute) => String(id).startsWith('tmp')

/** The fields of a log that is being written. What is changed here reaches the category when the log is saved. */
export class CardLogAttributeGroup extends AttributeGroup {
  constructor(
    readonly project: { id: number },
    readonly logType: ProjectLogType,
  ) {
    // Fields are moved by their place in the set, which the server's list need not follow.
    super(logType.attributes.map((field) => ({ ...field })).sort(byPosition))
  }

  override getAttributeChoices(_object: FieldOwner, { type }: Attribute, done: OnChoices): void {
    const { project, logType } = this
    const request = services.project_log_typesService.list_attribute_choices(project.id, logType.id, type)
    loadChoices(request.get, done)
  }

  override _createAttributeObject(typeKey: string, container?: string | null) {
    // The form keeps the values by field id, and the server has given none yet.
    const id = `tmp_${UUIDGenerator.uuid4()}` as unknown as Attribute['id']
    return { ...super._createAttributeObject(typeKey, container), id }
  }

  /** What the category has already keeps its name: a log has no place for another. */
  override canUpdate(field: Attribute): boolean {
    return isNew(field)
  }

  /** The values by field id, and all changes to the fields, as the server takes them with a log. */
  entriesFor(data: Record<string, unknown>): object[] {
    const kept = this.map((field) => {
      const { id, name, type, position } = field
      // What shows as chosen from the start is meant, too.
      const value = data[id] ?? services.attributeTypes.get(type)?.defaultValue ?? ''
      if (isNew(field)) return { name, type, position, ...(value !== '' && { value }) }
      return value === '' ? { id, name, position } : { id, value, position }
    })
    const removed = this.deleted.filter((field) => !isNew(field)).map(({ id }) => ({ id, delete: true }))
    return [...kept, ...removed]
  }
}
