/*
 * Joins the eight classes of card actions into one object and declares it to the registry as the
 * service `cardActions`. Its type is inferred from what the factory returns, so the list of
 * instances there is the one place to extend.
 */
import { sideBySide } from '@/app/common/sideBySide'
import { BoardMoves } from './boardMoves'
import { CardBatches } from './cardBatches'
import { CardComments } from './cardComments'
import { CardCreation } from './cardCreation'
import { CardEdits } from './cardEdits'
import { CardMoves } from './cardMoves'
import { FieldWrites } from './fieldWrites'
import { StreamWrites } from './streamWrites'

declare module '@/app/registry' {
  interface Services {
    cardActions: CardActions
  }
}

export interface CardActions extends ReturnType<typeof makeCardActions> {}

/** All that the user does to cards. */
export const makeCardActions = () =>
  sideBySide(
    new BoardMoves(),
    new CardBatches(),
    new CardComments(),
    new CardCreation(),
    new CardEdits(),
    new CardMoves(),
    new FieldWrites(),
    new StreamWrites(),
  )
