/*
 * Registers the menu function itself as a service, not a finished menu.
 */
import { module } from '@/app/registry'
import { cardSubscriptionMenuSpecFactory } from './cardSubscriptionMenuSpecFactory'

export default module('card').factory(
  'cardSubscriptionMenuSpecFactory',
  () => cardSubscriptionMenuSpecFactory,
)
