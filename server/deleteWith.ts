import { db } from './db.ts'

/** The key under which other rows name a record, by its table. */
const keys = {
  projects: 'project_id',
  users: 'user_id',
  orgMembers: 'org_member_id',
  cards: 'card_id',
  groups: 'group_id',
  stream: 'activity_id',
  requestForms: 'form_id',
} as const

type Named = keyof typeof keys
type Row = { id: number; parent_id?: unknown } & Partial<Record<(typeof keys)[Named], unknown>>

interface AnyTable {
  where(test: (row: Row) => boolean): Row[]
  delete(id: number): void
}

/** Deletes all that belongs to these records: the rows that name them, and in turn those that name these rows. */
export function deleteWith(owner: Named, ids: ReadonlySet<unknown>): void {
  if (!ids.size) return
  for (const [name, table] of Object.entries<AnyTable>(db)) {
    // Groups name their board otherwise.
    const key = owner === 'cards' && name === 'groups' ? 'parent_id' : keys[owner]
    const rows = table.where((row) => ids.has(row[key]))
    for (const { id } of rows) table.delete(id)
    if (name in keys) deleteWith(name as Named, new Set(rows.map(({ id }) => id)))
  }
}
