import { services } from '@/app/registry'
import type { Card, Id, Project } from '@/services/records'
import { session } from '@/store/session'
import { attempt } from './attempt'

const QUIET = 1000

/**
 * Changes can cross on their way here: the answer for a board may count a card already whose own news comes later, and
 * then it counts twice. When all is quiet again, this compares counters and places with the cards that are here, and
 * asks the server where they don't fit.
 */
export class SecondLook {
  private readonly parents = new Set<Id>()
  private readonly groups = new Set<Id>()
  private timer?: ReturnType<typeof setTimeout>

  constructor(private readonly project: Pick<Project, 'id'>) {}

  /** Call it before and after cards change: they may leave a board or group. */
  soonAround(...cards: Card[]): void {
    for (const { parent_id, groups } of cards) {
      if (parent_id !== null) this.parents.add(parent_id)
      for (const { id } of groups) this.groups.add(id)
    }
    clearTimeout(this.timer)
    this.timer = setTimeout(
      session.guard(() => this.look()),
      QUIET,
    )
  }

  private look(): void {
    const { cardGroupStore, cardStore } = services
    const doubtful = new Set<Id>()
    for (const parent of [...this.parents].flatMap((id) => cardStore.tryGet(id) ?? [])) {
      const children = cardStore
        .scopedByParent(parent, false)
        .query()
        .filter((child) => !child._temp)
        .toArray()
      if (!fits(children, parent.nb_children, parent.nb_finished_children)) doubtful.add(parent.id)
      for (const { id } of misplaced(children)) doubtful.add(id)
    }
    if (doubtful.size) attempt(cardStore.loader().loadSomeCardsOfProject(this.project, [...doubtful]))

    for (const group of [...this.groups].flatMap((id) => cardGroupStore.tryGet(id) ?? [])) {
      // Groups of an organisation count the cards of workspaces that are not here.
      if (group.parent_id == null) continue
      const members = cardStore
        .query({ is_archived: false, groups: cardStore.matchGroup(group.id) })
        .toArray()
      if (!fits(members, group.nb_cards, group.nb_finished_cards))
        attempt(cardGroupStore.loader().loadByCard({ id: group.parent_id }, group.id))
    }
    this.parents.clear()
    this.groups.clear()
  }
}

const fits = (cards: readonly Card[], count: number, finished: number): boolean =>
  cards.length === count && cards.filter((card) => card.finished).length === finished

/** The cards of one board in groups where the places are not 0, 1, 2 and so on. */
export function misplaced(cards: readonly Card[]): Card[] {
  const lines = new Map<Id, { card: Card; position: number }[]>()
  for (const card of cards) {
    for (const { id, position } of card.groups) {
      const line = lines.get(id)
      if (line) line.push({ card, position })
      else lines.set(id, [{ card, position }])
    }
  }
  const isBroken = (line: { position: number }[]) =>
    new Set(line.map(({ position }) => position)).size < line.length ||
    Math.max(...line.map(({ position }) => position)) >= line.length
  return [...lines.values()].filter(isBroken).flatMap((line) => line.map(({ card }) => card))
}
