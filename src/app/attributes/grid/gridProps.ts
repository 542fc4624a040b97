import type { Project } from '@/services/records'
import type { AttributeGroup } from '../AttributeGroup'
import type { FieldContext } from '../menus/addAttributeMenuFactory'

/** What grids and forms have in common. */
export interface FieldSetProps {
  project?: Project | null
  attributeGroup: AttributeGroup
  /** Fields can be added and defined. */
  attributesEditable?: boolean
  /** They can be dragged as well, unless this is false. */
  attributesMovable?: boolean
  /** False: no button follows the mouse between the fields. */
  showAdd?: boolean
  showEmptyNotice?: boolean
  attributeTypeAvailableFor?: FieldContext
}
