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

const shown = shallowRef<ShownDrop>()
const isWaiting = shallowRef(false)

/** Cards stand still while a drop is being written: another one would overtake it. */
export const isDropUnderWay = (): boolean => isWaiting.value

function wait(isOn: boolean): void {
  isWaiting.value = isOn
  document.body.classList.toggle('is-drop-under-way', isOn)
}

/** Shows a card where it was dropped until that is written, or the next one is dropped. */
export async function showDrop(drop: ShownDrop, write: () => Promise<void>): Promise<void> {
  const untilWritten = async () => {
    try {
      await write()
    } finally {
      if (shown.value === drop) shown.value = undefined
    }
  }
  shown.value = drop
  wait(true)
  await Promise.race([untilWritten(), delay(PATIENCE)]).finally(() => wait(false))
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
  drop = shown.value,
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
