import type { Attribute, OptionSpec } from '../../../../src/services/records.ts'
import type { StoredCard, StoredProject, StoredUser } from '../../../db.ts'

export interface Writing {
  card: StoredCard
  field: Attribute
  user: StoredUser
  /** What the card holds now. */
  held: unknown
}

/** Where an imported cell goes. */
export interface CellPlace {
  field: Attribute
  /** The items of a cell that holds several. */
  items: string[]
  /** The ids of what a cell names, or a refusal. */
  personNamed: (name: string) => number
  cardTitled: (title: string) => number
}

/**
 * How the values of a field type are written, kept and answered. Lists are kept as their items; people, cards and
 * files as ids, so that a new name shows everywhere.
 */
export interface FieldType {
  /** What people can set on a field. */
  options?: OptionSpec[]
  /** Found cards can be grouped by it. */
  groupable?: true
  /** Only arranges the other fields: there is nothing to find. */
  decorative?: true
  /** What is kept of a value that was sent; refuses what the field cannot hold. Absent where none can be set. */
  read?: (sent: unknown, writing: Writing) => unknown
  /** The kept value as readers see it. */
  answer?: (kept: never, card: StoredCard) => unknown
  /** Set on list types: what tells one item from another. An item with the same key takes the other's place. */
  itemKey?: (item: never) => unknown
  /** Whether a list that was sent is one item. */
  isItem?: (sent: unknown[]) => boolean
  /** Whether the list holds one item at the most. */
  isSingle?: (field: Attribute) => boolean
  /** What can be chosen, whoever asks. */
  choices?: (field: Attribute, project: StoredProject) => unknown[]
  /** The text of an imported cell as a client would send it; when absent, the text itself. */
  fromCell?: (text: string, place: CellPlace) => unknown
  /** What an answered value is called in tables and lists of groups, where its texts and names don't tell. */
  labels?: (answered: never) => string[]
}
