/*
 * Adds to the module `card` what works on cards on screen: the selector, the hotkeys, the dialogs
 * and the factories of menus. `cardModules.ts` puts the exported module in its list, so these
 * services come with the first screen that shows cards.
 */
import { module } from '@/app/registry'
import {
  cardICalendarModal,
  cardMoveModal,
  cardSaveAsTplModal,
  cardSelfAttributesModal,
} from './dialogs/modals'
import { CardActionsMenuFactory } from './menus/cardActionsMenuFactory'
import { CardBatchEditMenuFactory } from './menus/cardBatchEditMenuFactory'
import { CardFilterMenuFactory } from './menus/cardFilterMenuFactory'
import { StatesMenuFactory } from './menus/statesMenuFactory'
import { cardHotkeyCombos } from './selection/cardHotkeys'
import { CardsSelector } from './selection/cardsSelector'

/**
 * Classes go in through `service`. The hotkeys and dialogs are ready values, so a `factory` that
 * merely returns them makes them available under a name.
 */
export default module('card')
  .service('cardsSelector', CardsSelector)
  .factory('cardHotkeyCombos', () => cardHotkeyCombos)
  .factory('cardICalendarModal', () => cardICalendarModal)
  .factory('cardMoveModal', () => cardMoveModal)
  .factory('cardSaveAsTplModal', () => cardSaveAsTplModal)
  .factory('cardSelfAttributesModal', () => cardSelfAttributesModal)
  .service('cardBatchEditMenuFactory', CardBatchEditMenuFactory)
  .service('cardFilterMenuFactory', CardFilterMenuFactory)
  .service('statesMenuFactory', StatesMenuFactory)
  .service('cardActionsMenuFactory', CardActionsMenuFactory)
