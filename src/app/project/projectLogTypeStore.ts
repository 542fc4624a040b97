import { AttributeGroup } from '@/app/attributes/AttributeGroup'
import { withServices } from '@/app/registry'
import type { Attribute, ProjectLogType } from '@/services/records'
import { Matchers, Store, StoreLoader } from '@/store'

/** The fields of a log category. The database takes no functions, so those who listen stay out of its sight. */
class LogTypeFields extends AttributeGroup {
  constructor(fields: Iterable<Attribute>) {
    super(fields)
    Object.defineProperty(this, 'listeners', { enumerable: false })
  }
}

export interface StoredLogType extends ProjectLogType {
  attributes: AttributeGroup
}

/** The kinds of work log that can be added to cards, each with its own fields. */
export class ProjectLogTypeStore extends Store<StoredLogType, ProjectLogTypeStoreLoader> {
  override typeName = 'projectLogType'

  override format(type: StoredLogType): StoredLogType {
    const { attributes } = type as Partial<ProjectLogType>
    if (attributes && !(attributes instanceof LogTypeFields)) type.attributes = new LogTypeFields(attributes)
    return type
  }

  /** Saved copies hold plain lists of fields. */
  override async whenRestored(): Promise<void> {
    await super.whenRestored()
    for (const type of this.data.all()) this.format(type)
  }

  scopedByProject(project: { id: number }): this {
    return this.scoped({ used_by: Matchers.contains(project.id) })
  }
}

export class ProjectLogTypeStoreLoader extends withServices(
  StoreLoader<ProjectLogTypeStore>,
  'log_typesService',
  'project_log_typesService',
) {
  get = this._getter((access, _projectId: number | null | undefined, id: number) =>
    access(id, this.log_typesService.get_log_type, { type_id: id }),
  )

  loadAll(project: { id: number }): Promise<StoredLogType[]> {
    const { list_enabled_log_types } = this.project_log_typesService
    return this._loadMany(list_enabled_log_types, { project_id: project.id })
  }
}
