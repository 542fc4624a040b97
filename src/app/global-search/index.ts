/*
 * Registers the class behind the quick search dialog as service `searchModal`.
 */
import { module } from '@/app/registry'
import { SearchModal } from './quick/searchModal'

export default module('globalSearch').service('searchModal', SearchModal)
