import { shallowRef } from 'vue'
import type { OrderBy } from '@/app/card/store/cardUtils'
import type { Card } from '@/services/records'
import { delay } from '@/store/delay'
import type { CardDrop, ListGroups } from '../cardEditing'
import { inOrder } from '../groups/listCards'
import './dropUnderWay.css'

/** So long a drop keeps other cards where they are, in milliseconds. Its answer may never come. */
const PATIENCE = 10_000

export interface ShownDrop extends Pick<CardDrop, 'card' | 'from' | 'isCopy'> {
  /** How cards are dragged in its view: other views have cards without a group, too. */
  options: object
  to: ListGroups
  /** Its place in the list that it was dropped into. */
  index: number
}

const underWay = shallowRef<ShownDrop>()

/** Cards stand still while a drop is being written: another one would overtake it. */
export const isDropUnderWay = (): boolean => !!underWay.value

/** Shows a card where it was dropped until that is written. */
export async function showDrop(drop: ShownDrop, write: () => Promise<void>): Promise<void> {
  const mark = (isUnderWay: boolean) => document.body.classList.toggle('is-drop-under-way', isUnderWay)
  underWay.value = drop
  mark(true)
  try {
    await Promise.race([write(), delay(PATIENCE)])
  } finally {
    underWay.value = undefined
    mark(false)
  }
}

interface ShownList {
  options?: object
  groups?: ListGroups
  orderBy?: OrderBy | null
}

/** The cards of a list as they are, but for the one that is being dropped. */
export function withDrop(
  cards: readonly Card[],
  { options, groups, orderBy }: ShownList,
  drop = underWay.value,
): readonly Card[] {
  if (!drop || !groups || drop.options !== options) return cards
  const { card, from, to, index, isCopy } = drop
  const isOf = (...sides: ListGroups[]) =>
    groups.every((group, level) => sides.some((side) => side[level]?.id === group?.id))
  // Level by level, it also comes through lists between the two.
  if (!isOf(to) && (isCopy || !isOf(from, to))) return cards
  const others = cards.filter(({ id }) => id !== card.id)
  if (!isOf(to)) return others
  return orderBy ? inOrder([...others, card], orderBy) : others.toSpliced(index, 0, card)
}
