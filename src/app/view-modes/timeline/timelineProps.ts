import type { Attribute } from '@/services/records'
import type { GroupListSpec } from '../groups/useGroupList'

export interface TimelineProps {
  /** A card's bar shows the first of these that its type has. */
  fields: readonly Attribute[]
  /** Bars can be drawn, moved and stretched. */
  editable?: boolean
  /** How the host has its lanes keep their settings. Read once. */
  lanes?: Pick<GroupListSpec, 'keysById' | 'isAlwaysSorted'>
  /** The counters leave out the cards whose type lacks the field. */
  countsOnlyListed?: boolean
}
