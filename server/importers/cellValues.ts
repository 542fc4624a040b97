/*
 * Turns the text of an imported cell into the value that its field expects. The field's type does
 * the reading, and gets two lookups to find the people and cards that a cell names. A name that
 * leads nowhere is refused with a message for the user.
 */
import type { Attribute } from '../../src/services/records.ts'
import { fieldTypes } from '../cards/rules/fieldTypes/table.ts'
import { db, type StoredCard, type StoredProject } from '../db.ts'
import { badRequest } from '../refusal.ts'
import { canOpenProject } from '../rights.ts'

export const isSameName = (a: string, b: string): boolean => a.toLowerCase() === b.toLowerCase()

function personNamed(name: string, project: StoredProject): number {
  // Only people who can open the project are found, by any of three names and in any case.
  const person = db.users.first(
    (user) =>
      [user.display_name, user.username, user.email].some((own) => isSameName(own, name)) &&
      canOpenProject(user, project),
  )
  if (!person) throw badRequest(`Nobody in this workspace is called “${name}”`)
  return person.id
}

function cardTitled(title: string, byTitle: Map<string, StoredCard>): number {
  // Unlike people, cards must match in upper and lower case.
  const card = byTitle.get(title)
  if (!card) throw badRequest(`No card of this workspace is called “${title}”`)
  return card.id
}

/** The text of a cell as a client would send it for the field. */
export function cellValue(
  text: string,
  {
    field,
    items,
    project,
    byTitle,
  }: { field: Attribute; items: string[]; project: StoredProject; byTitle: Map<string, StoredCard> },
): unknown {
  // Types without a reader of their own take the text unchanged.
  const read = fieldTypes[field.type]?.fromCell
  if (!read) return text
  return read(text, {
    field,
    items,
    personNamed: (name) => personNamed(name, project),
    cardTitled: (title) => cardTitled(title, byTitle),
  })
}
