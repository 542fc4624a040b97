import type { View } from '@/services/records'
import type { GroupByChoice } from '../groupByList'
import type { WrappedView } from '../host/WrappedView'

/** What a mode's part of the top bar is given. */
export interface CardsViewNavProps<Wrapped = WrappedView> {
  view: Wrapped
  groupByChoices?: readonly GroupByChoice[]
  /** Takes the fields of the view that are to change. */
  onChange?: (changes: Partial<View>) => void
}
