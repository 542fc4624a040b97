import type { Attribute } from '../../src/services/records.ts'
import { fieldTypes } from '../cards/rules/fieldTypes/table.ts'
import { db, type StoredProject } from '../db.ts'
import { badRequest } from '../refusal.ts'
import { canOpenProject } from '../rights.ts'

export const isSameName = (a: string, b: string): boolean => a.toLowerCase() === b.toLowerCase()

function personNamed(name: string, project: StoredProject): number {
  const person = db.users.first(
    (user) =>
      [user.display_name, user.username, user.email].some((own) => isSameName(own, name)) &&
      canOpenProject(user, project),
  )
  if (!person) throw badRequest(`Nobody in this workspace is called “${name}”`)
  return person.id
}

function cardTitled(title: string, project: StoredProject): number {
  const card = db.cards.first((one) => one.project_id === project.id && one.title === title)
  if (!card) throw badRequest(`No card of this workspace is called “${title}”`)
  return card.id
}

/** The text of a cell as a client would send it for the field. */
export function cellValue(
  text: string,
  { field, items, project }: { field: Attribute; items: string[]; project: StoredProject },
): unknown {
  const read = fieldTypes[field.type]?.fromCell
  if (!read) return text
  return read(text, {
    field,
    items,
    personNamed: (name) => personNamed(name, project),
    cardTitled: (title) => cardTitled(title, project),
  })
}
