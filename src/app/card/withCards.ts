import { module } from '@/app/registry'
import { CardActionsMenuFactory } from './menus/cardActionsMenuFactory'
import { StatesMenuFactory } from './menus/statesMenuFactory'
import { CardsSelector } from './selection/cardsSelector'

export default module('card')
  .service('cardsSelector', CardsSelector)
  .service('statesMenuFactory', StatesMenuFactory)
  .service('cardActionsMenuFactory', CardActionsMenuFactory)
