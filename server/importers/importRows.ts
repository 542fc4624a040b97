/*
 * Imports a table in two passes over its rows. The first finds or makes the card of each row, the
 * second writes the cells, so that a cell can name a card from further down. Both share the maps
 * `byTitle` and `byKey`, which `remember` fills with the cards of the project and then with each
 * new one. Refusals are collected by row and returned as messages at the end, while the import
 * goes on.
 */
import type { Attribute, CardGroupType, FieldTypeName } from '../../src/services/records.ts'
import { changeModel, rename, settle } from '../cards/rules/changes.ts'
import { createCard } from '../cards/rules/create.ts'
import { fieldsOf, setValue } from '../cards/rules/fields.ts'
import { addComment, type Author } from '../cards/rules/journal.ts'
import { endStays, enter } from '../cards/rules/membership.ts'
import { lineUp, membershipIn } from '../cards/rules/order.ts'
import { valuesOf } from '../cards/rules/queries.ts'
import { sourceOf, topCardOf } from '../cards/rules/tree.ts'
import { db, type StoredCard, type StoredProject } from '../db.ts'
import type { Table } from '../files/readTable.ts'
import { badRequest, Refusal } from '../refusal.ts'
import { labelsOf } from '../search/labels.ts'
import { cellValue, isSameName } from './cellValues.ts'
import { restoring, type PlacedRow } from './exportedRows.ts'
import { readerFor, type Reader } from './notation.ts'
import { contextFor, fieldsFor, findGroup, groupFor, modelFor, type Target } from './targets.ts'

/** What the column that tells the cards apart may call this one. */
function namesOf(card: StoredCard, { type, name }: Target): string[] {
  // A card with the ref 12 is found by "12" and by "#12".
  if (type === 'ref') return [`${card.ref}`, `#${card.ref}`]
  if (type === 'title') return [card.title]
  return valuesOf(card)
    .filter((value) => isSameName(value.name, name))
    .flatMap((value) => labelsOf(value).slice(0, 1))
}

export interface RowsImport {
  table: Table
  targets: Target[]
  /** The column that tells which card a row is about. */
  key?: Target
  /**
   * Matters only together with `key`: without one, each filled row makes a new card.
   */
  updateOnly: boolean
  /** Between the items of a cell that holds several. */
  separator: string
}

/** Makes or updates a card for each row. What cannot be taken is left out and told; an empty cell changes nothing. */
export class RowsImporter {
  /**
   * Both passes add to this, so the messages are out of order until `run` sorts them by row.
   */
  private readonly errors: { row: number; text: string }[] = []
  private readonly top: StoredCard
  /**
   * Cards that a row has made. Only these get a former place, a fitting type and a former state;
   * cards that were there before do not.
   */
  private readonly made = new Set<StoredCard>()
  /** Cells name cards. To look through all of them for each cell would take minutes. */
  private readonly byTitle = new Map<string, StoredCard>()
  private readonly byKey = new Map<string, StoredCard>()
  private readonly readKey?: Reader

  constructor(
    private readonly project: StoredProject,
    private readonly wishes: RowsImport,
    private readonly author: Author,
  ) {
    this.top = topCardOf(project)
    const { key } = wishes
    this.readKey = key && this.readerOf(key, key.attr_type)
  }

  /**
   * Nothing happens until the caller asks for the first step. It pauses before each row in both
   * passes, and the messages are the value it returns at the end, not one that it yields.
   */
  *run(): Generator<void, string[]> {
    const { targets, table } = this.wishes
    const [names] = table.rows
    // This has to come before the first row, or no row could match a card that is already there.
    for (const card of db.cards.where(({ project_id }) => project_id === this.project.id)) this.remember(card)
    const placed: PlacedRow[] = []
    for (const [index, cells] of table.rows.entries()) {
      yield
      // The head and blank rows make no card but still count: the cells at index 3 are told as row
      // 4.
      if (!index || cells.every((cell) => !cell.trim())) continue
      const row = index + 1
      const card = this.attempt(row, '', () => this.cardFor(cells))
      // A row whose card was refused is left out here, so the second pass does not try its cells.
      if (card) placed.push({ card, cells, row })
    }
    // Only now: a cell may name a card of a later row.
    const former = restoring(names, placed)
    // Made once for each column, because a reader is given all texts of its column. Doing this for
    // each cell would go through the whole table again and again.
    const writers = targets.map((target) => ({ column: target.column, write: this.writerFor(target) }))
    for (const one of placed) {
      yield
      const { card, cells, row } = one
      // A card that was there changes only by the columns that the user has mapped.
      const isNew = this.made.has(card)
      // The card moves before its cells are written, since `putInGroups` looks for groups on the
      // board that is the parent at that moment.
      if (isNew) {
        this.attempt(row, '', () => former.nest(one))
        this.giveFields(card, cells)
      }
      // Each cell is tried on its own, so one that is refused does not keep the others from being
      // written. Titles and types have no writer, as `cardFor` has dealt with them.
      for (const { column, write } of writers) {
        const text = cells[column]?.trim()
        if (text && write) this.attempt(row, `, “${names[column]}”, “${text}”`, () => write(card, text))
      }
      // Last, because a group sets the state of the cards that enter it.
      if (isNew) this.attempt(row, '', () => former.conclude(one))
    }
    lineUp(this.project)
    settle(...placed.map(({ card }) => card))
    return this.errors.sort((a, b) => a.row - b.row).map(({ text }) => text)
  }

  /**
   * Gives the result of the step, or undefined after a refusal. Other errors are passed on and end
   * the import, because they are no fault of the row.
   */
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
    // The filled cells of all columns with this target, trimmed. Two title columns with "Fix" and
    // "roof" make the title "Fix roof".
    const texts = (kind: Target['type']) =>
      targets.flatMap(({ type, column }) => (type === kind && cells[column]?.trim()) || [])
    const title = texts('title').join(' ')
    const known = key && this.byKey.get(this.readKey!(cells[key.column]?.trim() ?? ''))
    if (!known && key && updateOnly) throw badRequest('No card matches it')
    const card = known ? sourceOf(known) : createCard(this.top, { title }, this.author)
    // Stands before the first change, so that a card from elsewhere is not renamed or given
    // another type.
    if (card.project_id !== this.project.id) throw badRequest('It shows a card of another workspace')
    if (!known) this.made.add(card)
    else if (title) rename(card, title)
    // Happens in the first pass, so that later rows can find the new card by its title. After a
    // renaming, the card is known by the old title and the new one.
    this.remember(card)
    for (const name of texts('model')) changeModel(card, modelFor(this.project, name).id)
    return card
  }

  /** A new card whose row names no type gets one that has the fields of its cells. */
  private giveFields(card: StoredCard, cells: string[]): void {
    const filled = this.wishes.targets.filter(({ column }) => cells[column]?.trim())
    if (filled.some(({ type }) => type === 'model')) return
    const names = filled.filter(({ type }) => type === 'attribute').map(({ name }) => name)
    const has = (model_id: StoredCard['model_id']) => {
      // Tries out a type on a copy, so the card itself stays as it is until a fitting one is
      // found.
      const fields = fieldsOf({ ...card, model_id })
      return names.every((name) => fields.some((field) => isSameName(field.name, name)))
    }
    if (has(card.model_id)) return
    // The type must have all fields of the filled cells. If there is none, the card keeps its
    // type, and the writer tells of each cell that finds no field.
    const model = db.models.first(({ id, used_by }) => used_by.includes(this.project.id) && has(id))
    if (model) changeModel(card, model.id)
  }

  /** The first card of a name stays the one that it means. */
  private remember(card: StoredCard): void {
    const { key } = this.wishes
    if (!this.byTitle.has(card.title)) this.byTitle.set(card.title, card)
    // The top card and templates can be named by a cell but not matched by a row, so they are
    // missing only from `byKey`.
    if (!key || card === this.top || card.is_template) return
    for (const name of namesOf(card, key)) if (!this.byKey.has(name)) this.byKey.set(name, card)
  }

  private writerFor(target: Target): ((card: StoredCard, text: string) => unknown) | undefined {
    const { author, project } = this
    if (target.type === 'comment') return (card, text) => addComment(author, card, text)
    if (target.type === 'children') {
      // Each line becomes a card below this one. Blank lines vanish in the split: "A", an empty
      // line and "B" make two cards. They are remembered, so that cells written afterwards can
      // name them.
      return (card, text) =>
        text.split(/\s*\n\s*/).map((title) => this.remember(createCard(card, { title }, author)))
    }
    if (target.type === 'context') {
      const context = contextFor(project, target.name)
      return (card, text) => this.putInGroups(card, context, text)
    }
    if (target.type !== 'attribute') return
    // A column may stand for several fields, each with its own reader. The map compares the field
    // objects themselves, so `fieldsOf` must give the same objects as `fieldsFor`.
    const readers = new Map(
      fieldsFor(project, target, author.user).map((field) => [field, this.readerOf(target, field.type)]),
    )
    return (card, text) => {
      const field = fieldsOf(card).find((own) => readers.has(own))
      if (!field) throw badRequest('Cards of this type have no such field')
      this.writeCell(card, field, readers.get(field)!(text))
    }
  }

  private readerOf({ column }: Target, type: FieldTypeName): Reader {
    const { rows, decimalMark } = this.wishes.table
    // The head is left out, as it is no value of the column. Missing cells count as empty texts.
    const texts = rows.slice(1).map((cells) => cells[column]?.trim() ?? '')
    return readerFor(type, texts, decimalMark)
  }

  private writeCell(card: StoredCard, field: Attribute, text: string): void {
    // A formula is calculated, so its cell is passed over without a message.
    if (field.type === 'formula') return
    if (field.type === 'group_type')
      return this.putInGroups(card, db.groupTypes.need(field.group_type_id), text)
    const { project, byTitle } = this
    const sent = cellValue(text, { project, field, items: this.itemsOf(text), byTitle })
    setValue(card, field, sent, this.author.user)
  }

  private putInGroups(card: StoredCard, context: CardGroupType, text: string): void {
    const board = db.cards.need(card.parent_id)
    // If the separator is a comma and a group is called "Berlin, Mitte", the text stays whole. If
    // there is no such group, it means the two groups "Berlin" and "Mitte", unless a card may have
    // only one.
    const isOne = context.one_group_per_card || findGroup(context, text, board)
    const groups = (isOne ? [text] : this.itemsOf(text)).map((title) =>
      groupFor(context, title, board, this.top),
    )
    // The cell replaces the card's groups in this context: those it does not name are left. Groups
    // of other contexts stay.
    const left = card.groups.filter(
      ({ id, type_id }) => type_id === context.id && !groups.some((group) => group.id === id),
    )
    // `lineUp` closes the gaps, too.
    card.groups = card.groups.filter((member) => !left.includes(member))
    endStays(card, left)
    // A card keeps its position in a group that it is in already. In a new one it goes to the end.
    for (const group of groups)
      if (!membershipIn(card, group.id)) enter(card, group, { position: Infinity, author: this.author })
  }

  private itemsOf(text: string): string[] {
    // With a comma, "a, ,b" gives "a" and "b": blank items are dropped.
    return text.split(this.wishes.separator).flatMap((item) => item.trim() || [])
  }
}
