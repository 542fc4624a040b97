import type { Attribute, CardGroupType } from '../../src/services/records.ts'
import { changeModel, rename, settle } from '../cards/rules/changes.ts'
import { createCard, nextRef } from '../cards/rules/create.ts'
import { fieldsOf, setValue } from '../cards/rules/fields.ts'
import { addComment, type Author } from '../cards/rules/journal.ts'
import { enter, leaveWhere } from '../cards/rules/membership.ts'
import { valuesOf } from '../cards/rules/queries.ts'
import { sourceOf, topCardOf } from '../cards/rules/tree.ts'
import { db, type StoredCard, type StoredProject } from '../db.ts'
import { badRequest, Refusal } from '../refusal.ts'
import { labelsOf } from '../search/labels.ts'
import { cellValue, isSameName } from './cellValues.ts'
import { restoring } from './exportedRows.ts'
import { readerFor } from './notation.ts'
import { contextFor, fieldsFor, findGroup, groupFor, modelFor, type Target } from './targets.ts'

export interface RowsImport {
  /** The first row names the columns. */
  table: string[][]
  targets: Target[]
  /** The column that tells which card a row is about. */
  key?: Target
  updateOnly: boolean
  /** Between the items of a cell that holds several. */
  separator: string
}

/** Makes or updates a card for each row. What cannot be taken is left out and told; an empty cell changes nothing. */
export class RowsImporter {
  private readonly errors: { row: number; text: string }[] = []
  private readonly top: StoredCard

  constructor(
    private readonly project: StoredProject,
    private readonly wishes: RowsImport,
    private readonly author: Author,
  ) {
    this.top = topCardOf(project)
  }

  run(): string[] {
    const { table, targets } = this.wishes
    const firstNewRef = nextRef(this.project.id)
    const placed = table.flatMap((cells, index) => {
      if (!index || cells.every((cell) => !cell.trim())) return []
      const row = index + 1
      const card = this.attempt(row, '', () => this.cardFor(cells))
      return card ? [{ card, cells, row }] : []
    })
    // A card that was there changes only by the columns that the user has mapped.
    const made = placed.filter(({ card }) => card.ref >= firstNewRef)
    // Only now: a cell may name a card of a later row.
    const former = restoring(table[0], placed)
    for (const one of made) this.attempt(one.row, '', () => former.nest(one))
    const writers = targets.map((target) => ({ column: target.column, write: this.writerFor(target) }))
    for (const { card, cells } of made) this.giveFields(card, cells)
    for (const { card, cells, row } of placed) {
      for (const { column, write } of writers) {
        const text = cells[column]?.trim()
        if (text && write) this.attempt(row, `, “${table[0][column]}”`, () => write(card, text))
      }
    }
    // Last, because a group sets the state of the cards that enter it.
    for (const one of made) this.attempt(one.row, '', () => former.conclude(one))
    settle(...placed.map(({ card }) => card))
    return this.errors.sort((a, b) => a.row - b.row).map(({ text }) => text)
  }

  private attempt<Result>(row: number, place: string, step: () => Result): Result | undefined {
    try {
      return step()
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      this.errors.push({ row, text: `Row ${row}${place}: ${error.message}` })
    }
  }

  private cardFor(cells: string[]): StoredCard {
    const { key, targets, updateOnly } = this.wishes
    const texts = (kind: Target['type']) =>
      targets.flatMap(({ type, column }) => (type === kind && cells[column]?.trim()) || [])
    const title = texts('title').join(' ')
    const known = key && this.findCard(key, cells[key.column]?.trim())
    if (!known && key && updateOnly) throw badRequest('No card matches it')
    const card = known ? sourceOf(known) : createCard(this.top, { title }, this.author)
    if (card.project_id !== this.project.id) throw badRequest('It shows a card of another workspace')
    if (known && title) rename(card, title)
    for (const name of texts('model')) changeModel(card, modelFor(this.project, name).id)
    return card
  }

  /** A new card whose row names no type gets one that has the fields of its cells. */
  private giveFields(card: StoredCard, cells: string[]): void {
    const filled = this.wishes.targets.filter(({ column }) => cells[column]?.trim())
    if (filled.some(({ type }) => type === 'model')) return
    const names = filled.filter(({ type }) => type === 'attribute').map(({ name }) => name)
    const has = (model_id: StoredCard['model_id']) => {
      const fields = fieldsOf({ ...card, model_id })
      return names.every((name) => fields.some((field) => isSameName(field.name, name)))
    }
    if (has(card.model_id)) return
    const model = db.models.first(({ id, used_by }) => used_by.includes(this.project.id) && has(id))
    if (model) changeModel(card, model.id)
  }

  private findCard({ type, name }: Target, text = ''): StoredCard | undefined {
    const matches = (card: StoredCard) => {
      if (type === 'ref') return String(card.ref) === text.replace(/^#/, '')
      if (type === 'title') return card.title === text
      return valuesOf(card).some((value) => isSameName(value.name, name) && labelsOf(value)[0] === text)
    }
    return db.cards.first(
      (card) =>
        card.project_id === this.project.id && card !== this.top && !card.is_template && matches(card),
    )
  }

  private writerFor(target: Target): ((card: StoredCard, text: string) => unknown) | undefined {
    const { author, project } = this
    if (target.type === 'comment') return (card, text) => addComment(author, card, text)
    if (target.type === 'children') {
      return (card, text) => text.split(/\s*\n\s*/).map((title) => createCard(card, { title }, author))
    }
    if (target.type === 'context') {
      const context = contextFor(project, target.name)
      return (card, text) => this.putInGroups(card, context, text)
    }
    if (target.type !== 'attribute') return
    const column = this.wishes.table.slice(1).map((cells) => cells[target.column]?.trim() ?? '')
    const readers = new Map(
      fieldsFor(project, target, author.user).map((field) => [field, readerFor(field.type, column)]),
    )
    return (card, text) => {
      const field = fieldsOf(card).find((own) => readers.has(own))
      if (!field) throw badRequest('Cards of this type have no such field')
      this.writeCell(card, field, readers.get(field)!(text))
    }
  }

  private writeCell(card: StoredCard, field: Attribute, text: string): void {
    if (field.type === 'formula') return
    if (field.type === 'group_type')
      return this.putInGroups(card, db.groupTypes.need(field.group_type_id), text)
    const sent = cellValue(text, { project: this.project, field, items: this.itemsOf(text) })
    setValue(card, field, sent, this.author.user)
  }

  private putInGroups(card: StoredCard, context: CardGroupType, text: string): void {
    const board = db.cards.need(card.parent_id)
    const isOne = context.one_group_per_card || findGroup(context, text, board)
    const groups = (isOne ? [text] : this.itemsOf(text)).map((title) =>
      groupFor(context, title, board, this.top),
    )
    leaveWhere(card, ({ id, type_id }) => type_id === context.id && !groups.some((group) => group.id === id))
    for (const group of groups) enter(card, group, { author: this.author })
  }

  private itemsOf(text: string): string[] {
    return text.split(this.wishes.separator).flatMap((item) => item.trim() || [])
  }
}
