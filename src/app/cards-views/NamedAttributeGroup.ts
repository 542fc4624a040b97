import { AttributeGroup } from '@/app/attributes/AttributeGroup'
import type { Attribute } from '@/services/records'

/** The fields that bear one name. Across workspaces they count as one field. */
export class NamedAttributeGroup extends AttributeGroup {
  constructor(
    readonly name: string,
    fields: Iterable<Attribute> = [],
    readonly label?: string,
  ) {
    super(fields)
  }
}
