import { archive, moveToBoard } from '../cards/rules/changes.ts'
import { readState, setState } from '../cards/rules/states.ts'
import type { StoredCard } from '../db.ts'

/** A mapping has no target for these columns of an export, so they are read without one. */
const ownColumns = ['id', 'parent id', 'state', 'is archived']
/** These follow from the rest, or mean something only where the cards were. */
const derivedColumns = [
  'url',
  'is link',
  'link id',
  'full title',
  'nb children',
  'nb finished children',
  'nb comments',
  'past groups',
]

const isExport = (head: string[]) => head.includes('id') && head.includes('parent id')

/** The columns as [number, name]. Of an export, title and type stand where and as clients look for them. */
export function fieldsToMap(head: string[]): [number, string][] {
  const fields = [...head.entries()]
  if (!isExport(head)) return fields
  return fields
    .filter(([, name]) => !ownColumns.includes(name) && !derivedColumns.includes(name))
    .sort(([, a], [, b]) => Number(b === 'title') - Number(a === 'title'))
    .map(([column, name]) => [column, name === 'model' ? 'Type' : name])
}

export interface PlacedRow {
  card: StoredCard
  cells: string[]
  row: number
}

/** The steps that give the card of a row its former place and standing. They do nothing for other tables. */
export function restoring(head: string[], rows: PlacedRow[]) {
  const read = ({ cells }: PlacedRow, name: string) =>
    isExport(head) ? cells[head.indexOf(name)]?.trim() : undefined
  const byFormerId = new Map(rows.map((row) => [read(row, 'id'), row.card]))
  return {
    nest(row: PlacedRow): void {
      const id = read(row, 'parent id')
      const parent = id && byFormerId.get(id)
      if (parent && parent.id !== row.card.parent_id) moveToBoard(row.card, parent)
    },
    conclude(row: PlacedRow): void {
      if (read(row, 'is archived') === 'Yes') archive(row.card)
      const state = read(row, 'state')
      if (state) setState(row.card, readState(state).id)
    },
  }
}
