import { _ } from '@/app/common/translation'

/** What a list says about the number of its cards: "21/20 (3)". */
export interface CardCounter {
  text: string
  tooltip: string
  /** There are more cards than the group is meant to hold. */
  isOver: boolean
}

/** `matching` is absent while no filter is active, `limit` where the group has none. */
export function cardCounter(total: number, limit?: number | null, matching?: number | null): CardCounter {
  const isFiltered = matching != null
  return {
    text: `${total}${limit ? `/${limit}` : ''}${isFiltered ? ` (${matching})` : ''}`,
    tooltip:
      _('Total number of cards in the group') +
      (limit ? ` / ${_('Soft limit')}` : '') +
      (isFiltered ? ` (${_('Number of matching cards')})` : ''),
    isOver: !!limit && total > limit,
  }
}
