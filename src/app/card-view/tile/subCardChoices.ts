import { isValidMirror } from '@/app/card/store/links'
import { readLocal, writeLocal } from '@/app/common/browser/localValue'
import { touch } from '@/app/live'
import type { Card } from '@/services/records'

export type SubCardChoice = 'show-children' | 'show-complete-children-list'

interface Place {
  /** The `toggleChildrenKey` of the tiles. */
  key?: string
  parent: Pick<Card, 'id'>
}

export const defaultToggleKey = 'card-tile'

/** The card whose sub-cards a tile shows: for a mirror, the one that it stands for. */
export const parentShownBy = (card: Card): Pick<Card, 'id'> => (isValidMirror(card) && card.link) || card

const storageKey = ({ key = defaultToggleKey, parent }: Place, choice: SubCardChoice) =>
  `${key}.${parent.id}.${choice}`

/** What this device remembers of which sub-cards show. `live(subCardChoices)` follows it. */
export const subCardChoices = {
  read: (place: Place, choice: SubCardChoice): boolean => readLocal(storageKey(place, choice), false),

  write(place: Place, choice: SubCardChoice, value: boolean): void {
    if (subCardChoices.read(place, choice) === value) return
    writeLocal(storageKey(place, choice), value)
    touch(subCardChoices)
  },
}
