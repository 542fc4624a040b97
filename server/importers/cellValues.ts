import type { Attribute, FieldTypeName } from '../../src/services/records.ts'
import { choicesOf } from '../cards/rules/fieldTypes.ts'
import { db, type StoredProject } from '../db.ts'
import { badRequest } from '../refusal.ts'
import { canOpenProject } from '../rights.ts'

export interface CellPlace {
  project: StoredProject
  field: Attribute
  /** The items of a cell that holds several. */
  items: string[]
}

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

const answers: Record<string, boolean> = { yes: true, true: true, 1: true, no: false, false: false, 0: false }
const markers = (_text: string, { items }: CellPlace) => items.map((item) => [item, null])

const readers: Partial<Record<FieldTypeName, (text: string, place: CellPlace) => unknown>> = {
  bool: (text) => answers[text.toLowerCase()],
  date(text) {
    const [start, end] = text.split(' – ')
    return end ? { start, end } : text
  },
  /** What the field doesn't offer yet becomes one of its choices. */
  choice(text, { field, items }) {
    const chosen = field.options?.multi ? items : [text]
    field.options = { ...field.options, items: [...new Set([...choicesOf(field), ...chosen])] }
    return chosen
  },
  members: (_text, { items, project }) => items.map((name) => personNamed(name, project)),
  card: (text, { project }) => cardTitled(text, project),
  relationships: (_text, { items, project }) => items.map((title) => cardTitled(title, project)),
  files: (_text, { items }) => items.map((url) => ({ url })),
  indicators: markers,
  labels: markers,
}

/** The text of a cell as a client would send it for the field. */
export function cellValue(text: string, place: CellPlace): unknown {
  const read = readers[place.field.type]
  return read ? read(text, place) : text
}
