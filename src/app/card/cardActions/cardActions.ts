import { CardMoves } from './cardMoves'

declare module '@/app/registry' {
  interface Services {
    cardActions: CardActions
  }
}

export class CardActions extends CardMoves {}
