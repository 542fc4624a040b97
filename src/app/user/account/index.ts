/*
 * Registers the `account` module, whose `userPanels` come from `makeUserPanels`.
 */
import { module } from '@/app/registry'
import { makeUserPanels } from './userPanels'

export default module('account').factory('userPanels', makeUserPanels)
