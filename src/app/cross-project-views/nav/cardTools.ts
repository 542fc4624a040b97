import { lazy } from '@/app/common/lazy'

/** The part of the bar that most modes with cards share. */
export const CardsViewNavCards = lazy(() => import('./CardsViewNavCards.vue'))
