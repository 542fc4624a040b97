/*
 * Adds the storePushUpdater service to the module named main.
 */
import { module } from '@/app/registry'
import { StorePushUpdater } from './push/storePushUpdater'

export default module('main').service('storePushUpdater', StorePushUpdater)
