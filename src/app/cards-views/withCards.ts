/*
 * Registers `GroupByListGenerator` in the module `cardsViews` as `cardsViewGroupByListGenerator`.
 */
import { module } from '@/app/registry'
import { GroupByListGenerator } from './groupByList'

export default module('cardsViews').service('cardsViewGroupByListGenerator', GroupByListGenerator)
