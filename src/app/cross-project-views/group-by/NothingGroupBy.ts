/*
 * Leaves all cards of the view ungrouped, beside an empty group store.
 */
import { _ } from '@/app/common/translation'
import { GroupBy } from './GroupBy'

export class NothingGroupBy extends GroupBy {
  getLabel(): string {
    return _('Nothing')
  }
}
