import { services } from '@/app/registry'
import type { Card, CardGroup, Id, Project } from '@/services/records'
import { session } from '@/store/session'
import { attempt } from './attempt'
import { isCounted, isInOrder, misplaced } from './inOrder'

const QUIET = 1000

/**
 * Changes can cross on their way here: the answer for a board may count a card already whose own news comes later, and
 * then it counts twice. When all is quiet again, this compares counters and places with the records that are here, and
 * asks the server where they don't fit.
 */
export class SecondLook {
  private readonly parents = new Set<Id>()
  private readonly groups = new Set<Id>()
  /** Group types whose groups have moved, with a board that shows them. */
  private readonly types = new Map<number, Id>()
  private timer?: ReturnType<typeof setTimeout>

  constructor(private readonly project: Pick<Project, 'id'>) {}

  /** Call it before and after cards change: they may leave a board or group. */
  soonAround(...cards: Card[]): void {
    for (const { parent_id, groups } of cards) {
      if (parent_id !== null) this.parents.add(parent_id)
      for (const { id } of groups) this.groups.add(id)
    }
    this.soon()
  }

  soonAmongGroups({ type_id }: CardGroup, board: Pick<Card, 'id'>): void {
    if (type_id !== null) this.types.set(type_id, board.id)
    this.soon()
  }

  private soon(): void {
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
    for (const noted of [this.parents, this.groups, this.types]) noted.clear()
  }

  private lookAtCards(): void {
    const { cardStore } = services
    const doubtful = new Set<Id>()
    for (const id of this.parents) {
      const parent = cardStore.tryGet(id)
      if (!parent) continue
      const all = cardStore.scopedByParent(parent, false).query().toArray()
      const children = all.filter((card) => !card._temp)
      if (!isCounted(children, parent.nb_children, parent.nb_finished_children)) doubtful.add(id)
      for (const card of misplaced(children)) doubtful.add(card.id)
    }
    if (doubtful.size) attempt(cardStore.loader().loadSomeCardsOfProject(this.project, [...doubtful]))
  }

  private lookAtCounters(): void {
    const { cardGroupStore, cardStore } = services
    for (const id of this.groups) {
      const group = cardGroupStore.tryGet(id)
      // Groups of an organisation count the cards of workspaces that are not here.
      if (group?.parent_id == null) continue
      const members = cardStore.query({ is_archived: false, groups: cardStore.matchGroup(id) }).toArray()
      if (!isCounted(members, group.nb_cards, group.nb_finished_cards))
        attempt(cardGroupStore.loader().loadByCard({ id: group.parent_id }, id))
    }
  }

  private lookAtGroups(): void {
    const { cardGroupStore } = services
    for (const [type_id, boardId] of this.types) {
      const lines = cardGroupStore.query({ type_id, is_archived: false }).groupBy('parent_id')
      if (!Object.values(lines).every((line) => isInOrder(line, 1)))
        attempt(cardGroupStore.loader().loadAllOfType({ id: type_id }, { id: boardId }))
    }
  }
}
