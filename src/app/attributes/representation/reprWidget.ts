import type { Dayjs } from 'dayjs'
import type { FunctionalComponent } from 'vue'
import type { Attribute, CardGroupType } from '@/services/records'

/** One small piece of what a field shows on a tile or in a table cell. */
export interface ReprWidget {
  type: 'icon' | 'label' | 'counter' | 'avatar' | 'border'
  icon?: string | null
  iconClass?: string
  /** The text or number, the address of an avatar, or true where the icon says it all. */
  value?: unknown
  tooltip?: string
  cssclass?: string
  bgcolor?: string | null
  color?: string | null
  /** A click runs the click action of the field's type. */
  clickable?: boolean
  /** Widgets with the same key become one, whatever field they are from. */
  aggregate?: string
  /** How they do: the widget's type, unless named here. */
  aggregator?: string
  /** What the aggregator "date" compares. */
  date?: Dayjs
  /** The field that made the widget. */
  attribute?: Attribute
  /** On labels that stand for a group. */
  groupType?: CardGroupType
}

/** What a representation is drawn from. */
export interface ReprProps {
  widgets: ReprWidget[]
  /** The field's value, for types that draw it in their own way. */
  value?: unknown
}

export type ReprComponent = FunctionalComponent<ReprProps>
