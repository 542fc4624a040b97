import { services } from '@/app/registry'
import type { Card, CardGroup, Id, Project } from '@/services/records'
import { session } from '@/store/session'
import { attempt } from './attempt'
import { isCounted, isInOrder, misplaced, tied } from './inOrder'

const QUIET = 1000

/**
 * Changes can cross on their way here: the answer for a board may count a card already whose own news comes later, and
 * then it counts twice. When all is quiet again, this compares counters and places with the records that are here, and
 * asks the server where they don't fit. Where this device has moved cards at the same time, their order may be another
 * one than the server's although it fits, so there it always asks.
 */
export class SecondLook {
  private readonly parents = new Set<Id>()
  private readonly groups = new Set<Id>()
  /** Groups that came anew, with a board that shows them. */
  private readonly fresh = new Map<CardGroup, Id>()
  private timer?: ReturnType<typeof setTimeout>
  private since = Infinity

  constructor(
    private readonly project: Pick<Project, 'id'>,
    private readonly hasWrittenSince: (time: number) => boolean,
  ) {}

  /** Call it before and after cards change: they may leave a board or group. */
  soonAround(...cards: Card[]): void {
    for (const { parent_id, groups } of cards) {
      if (parent_id !== null) this.parents.add(parent_id)
      for (const { id } of groups) this.groups.add(id)
    }
    this.soon()
  }

  soonAmongGroups(group: CardGroup, board: Pick<Card, 'id'>): void {
    this.fresh.set(group, board.id)
    this.groups.add(group.id)
    this.soon()
  }

  private soon(): void {
    this.since = Math.min(this.since, Date.now() - QUIET)
    clearTimeout(this.timer)
    this.timer = setTimeout(
      session.guard(() => this.look()),
      QUIET,
    )
  }

  private look(): void {
    this.lookAtCards()
    this.lookAtCounters()
    this.lookAtGroups()
    this.since = Infinity
    for (const noted of [this.parents, this.groups, this.fresh, services.cardStore.reordered]) noted.clear()
  }

  private lookAtCards(): void {
    const { cardStore } = services
    const hasWritten = this.hasWrittenSince(this.since)
    const doubtful = new Set(tied(cardStore.scopedByProject(this.project).query()).map(({ id }) => id))
    for (const id of this.parents) {
      const parent = cardStore.tryGet(id)
      if (!parent) continue
      const all = cardStore.scopedByParent(parent, false).query().toArray()
      const children = all.filter((card) => !card._temp)
      if (!isCounted(children, parent.nb_children, parent.nb_finished_children)) doubtful.add(id)
      const isTouched = ({ groups }: Card) => groups.some((group) => this.groups.has(group.id))
      for (const card of misplaced(children)) doubtful.add(card.id)
      if (hasWritten) for (const card of children.filter(isTouched)) doubtful.add(card.id)
    }
    if (hasWritten && cardStore.reordered.size) {
      const [first, last] = [Math.min(...cardStore.reordered), Math.max(...cardStore.reordered)]
      const isBetween = ({ position }: Card) => position >= first && position <= last
      for (const { id } of cardStore.scopedByProject(this.project, false).query().filter(isBetween))
        doubtful.add(id)
    }
    if (doubtful.size) attempt(cardStore.loader().loadSomeCardsOfProject(this.project, [...doubtful]))
  }

  private lookAtCounters(): void {
    const { cardGroupStore, cardStore } = services
    for (const id of this.groups) {
      const group = cardGroupStore.tryGet(id)
      const board = group && (group.parent_id ?? this.fresh.get(group))
      if (!board) continue
      const members = cardStore.query({ is_archived: false, groups: cardStore.matchGroup(id) }).toArray()
      // Groups of an organisation also count cards of other workspaces, which are not here.
      if (group.scope === 'org' || !isCounted(members, group.nb_cards, group.nb_finished_cards))
        attempt(cardGroupStore.loader().loadByCard({ id: board }, id))
    }
  }

  private lookAtGroups(): void {
    const { cardGroupStore } = services
    const types = new Map([...this.fresh].map(([{ type_id }, board]) => [type_id, board]))
    for (const [type_id, board] of types) {
      const lines = cardGroupStore.query({ type_id, is_archived: false }).groupBy('parent_id')
      if (!Object.values(lines).every((line) => isInOrder(line, 1)))
        attempt(cardGroupStore.loader().loadAllOfType({ id: Number(type_id) }, { id: board }))
    }
  }
}
