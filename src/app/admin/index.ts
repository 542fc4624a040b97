/*
 * Registers the list of admin panels in the `admin` module.
 */
import { module } from '@/app/registry'
import { makeAdminPanels } from './adminPanels'

export default module('admin').factory('adminPanels', makeAdminPanels)
