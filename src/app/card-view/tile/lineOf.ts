import { itemOf } from '@/app/common/drag'
import type { Card } from '@/services/records'

/** The tile or row of a card. Lists draw only what is around their part in sight. */
export const lineOf = (card: Card): HTMLElement | undefined =>
  [...document.querySelectorAll<HTMLElement>('.card-tile, .table-view-row')].find(
    (line) => itemOf(line) === card,
  )
