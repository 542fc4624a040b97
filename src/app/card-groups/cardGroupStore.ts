/*
 * Holds card groups and answers which of them a board, a type or a card has to do with. The
 * `scopedBy…` methods narrow the store and can be chained, while the writing methods go through
 * `update`, in a transaction where several groups change together. Questions about a board first
 * fetch its workspace from `projectStore`, which must hold it, to learn the owner and the
 * top-level card. `format` turns date strings into dates, and the comparison of end dates relies
 * on that.
 */
import { parseDate } from '@/app/common/dates/dateValue'
import { positionAfterMove } from '@/app/common/records/positions'
import { percentage } from '@/app/common/percentage'
import { withServices } from '@/app/registry'
import type { Card, CardGroup, CardGroupType, Id } from '@/services/records'
import { Matchers, Store, StoreResults } from '@/store'
import type { CardGroupStoreLoader } from './cardGroupStoreLoader'
import { dynamicGroup, type DynamicGroup } from './dynamicGroup'

type Position = number | null | undefined

/**
 * Lets dates and null through untouched, so a group can be formatted again without harm. A string
 * that cannot be parsed becomes null.
 */
const dateOf = (date: CardGroup['start_date']) =>
  typeof date === 'string' ? (parseDate(date)?.toDate() ?? null) : date

const startsEarlier = (a: CardGroup, b: CardGroup): boolean => {
  // `Number(date)` gives milliseconds. Two groups without an end are both `-Infinity`, so neither
  // is earlier and the one found first stays.
  const [endOfA, endOfB] = [a.end_date, b.end_date].map((date) => (date ? Number(date) : -Infinity))
  return endOfA < endOfB
}

/** The columns, lanes, labels and periods into which boards sort their cards. */
export class CardGroupStore extends withServices(Store<CardGroup, CardGroupStoreLoader>, 'projectStore') {
  override typeName = 'cardGroup'
  override indexProperties = ['is_archived', 'type_id', 'parent_id'] as const

  override format(group: CardGroup): CardGroup {
    if (group.start_date) group.start_date = dateOf(group.start_date)
    if (group.end_date) group.end_date = dateOf(group.end_date)
    return group
  }

  /** The current period of a board: the active group that ends first, where no end is the earliest of all. */
  getActiveByParent(parent: Card): CardGroup | undefined {
    const { owner, top_level_card } = this.projectStore.get(parent.project_id)
    // A group counts for the board if it hangs on the board itself, on the top-level card of the
    // workspace, or on no card at all.
    const homes: unknown[] = [undefined, null, parent.id, top_level_card.id]
    const active = this.query({
      is_active: true,
      parent_id: (id) => homes.includes(id),
      owner: Matchers.objMatch({ id: owner.id, type: owner.type }),
    })
    return active.toArray().reduce<CardGroup | undefined>((first, group) => {
      return !first || startsEarlier(group, first) ? group : first
    }, undefined)
  }

  /** The groups of a type that the board `parent` shows. */
  scopedByType(
    groupType: Pick<CardGroupType, 'id' | 'scope'> | null | undefined,
    parent: Card,
    isArchived?: boolean,
  ): this {
    // Without a group type this finds the groups whose `type_id` is null. `isArchived` left
    // undefined lets both archived and other groups in.
    const ofType = this.scoped({ type_id: groupType?.id ?? null, ...archivedFilter(isArchived) })
    // Groups of an organisation's type are told by their owner alone, whatever card they hang on.
    if (groupType?.scope === 'org') {
      const { id, type } = this.projectStore.get(parent.project_id).owner
      return ofType.scoped({ owner: Matchers.objMatch({ id, type }) })
    }
    // Types with project scope keep their groups on the top-level card, so each board of the
    // workspace shows the same ones; otherwise they hang on the board itself.
    const home =
      groupType?.scope === 'project' ? this.projectStore.get(parent.project_id).top_level_card : parent
    return ofType.scoped({ parent_id: home.id })
  }

  scopedByAvailableForChildren(card: Card, isArchived?: boolean): this {
    const topLevelCard = this.projectStore.get(card.project_id).top_level_card
    const homes: unknown[] = [undefined, null, card.id, topLevelCard.id]
    return this.scoped({ parent_id: (id) => homes.includes(id), ...archivedFilter(isArchived) })
  }

  scopedByCards(cards?: readonly (Card | null | undefined)[] | null): this {
    const ids = (cards ?? []).flatMap((card) => card?.groups ?? []).map(({ id }) => id)
    return this.scoped({ id: Matchers.any(ids) })
  }

  getForCard(card: Card): StoreResults<CardGroup> {
    return this.scopedByCards([card]).query()
  }

  /** Counts cards that joined, left or changed between finished and not. */
  refreshProgress(group: { id: Id } | null | undefined, delta: number, finishedDelta: number): void {
    // A group that isn't held is skipped. With 4 cards, 1 of them finished, a finished card that
    // joins (`delta` 1, `finishedDelta` 1) makes it 5 and 2, and the progress is worked out from
    // these new counts.
    const held = group && this.tryGet(group.id)
    if (!held) return
    const nb_cards = held.nb_cards + delta
    const nb_finished_cards = held.nb_finished_cards + finishedDelta
    this.update(held, { nb_cards, nb_finished_cards, progress: percentage(nb_finished_cards, nb_cards) })
  }

  relocate(group: CardGroup, position: number): void {
    this.transaction(() => {
      // The others shift first, as `reorder` needs the position that the group is about to lose.
      this.reorder(group, position, group.position)
      this.update(group, { position })
    })
  }

  /** Shifts the others for a group that enters their line at `position`, leaves `currentPosition`, or both. */
  reorder(group: CardGroup, position: Position, currentPosition?: Position): void {
    // Archived groups have no place in the line. With org scope the line runs across all parents,
    // otherwise only groups with the same parent count.
    const isSibling = ({ id, parent_id, is_archived }: CardGroup) =>
      id !== group.id && !is_archived && (group.scope === 'org' || parent_id === group.parent_id)
    this.transaction(() => {
      // Starts from `root`, so that siblings outside the current scope shift too.
      for (const sibling of this.root.query({ type_id: group.type_id }).filter(isSibling)) {
        const shifted = positionAfterMove(sibling.position, currentPosition, position)
        // Groups outside the moved stretch keep their position and are not written.
        if (shifted !== sibling.position) this.update(sibling, { position: shifted })
      }
    })
  }

  toggleAllFlowIndicators(parent: { id: Id }, groupType: { id: number }, show: boolean): void {
    const groups = this.query({ parent_id: parent.id, type_id: groupType.id }).toArray()
    this.updateMany(groups, { show_flow_indicator: show })
  }

  /** A group that only this device knows, for boards grouped by something else than a group type. */
  createDynamicGroup(parent: Card | null, item: Partial<DynamicGroup>): DynamicGroup {
    const owner = parent ? this.projectStore.get(parent.project_id).owner : undefined
    return this.insert(dynamicGroup(item, parent, owner, this.root.count())) as DynamicGroup
  }
}

const archivedFilter = (isArchived?: boolean) => (isArchived === undefined ? {} : { is_archived: isArchived })
