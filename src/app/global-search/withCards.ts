/*
 * Registers the search page's context as a service, apart from `searchModal`.
 */
import { module } from '@/app/registry'
import { GlobalSearchContext } from './GlobalSearchContext'

export default module('globalSearch').service('globalSearchContext', GlobalSearchContext)
