import { services } from '@/app/registry'
import type { Card, CardGroup, Id, Project } from '@/services/records'
import { Matchers, nextTask } from '@/store'
import { isCounted, isInOrder, miscounted, misplaced, tied } from './inOrder'

export interface Questions {
  cardIds: Id[]
  /** Boards, for all their groups. */
  boardIds: Id[]
  /** Groups that have changed here: if their board no longer lists them, they are asked for one by one. */
  groups: CardGroup[]
}

/** What may not be as on the server: what has been touched in a workspace since it was last known to be. */
export class Suspects {
  readonly cards = new Set<Id>()
  readonly groups = new Set<CardGroup>()

  constructor(private readonly project: Project) {
    this.clear()
  }

  clear(): void {
    const { groups, parents, places } = services.cardStore.stirred
    for (const noted of [this.cards, this.groups, groups, parents, places]) noted.clear()
  }

  /** What to ask the server, in rounds: stored answers may show more that doesn't add up. Nothing is asked twice. */
  async *questions(isCrossed: boolean): AsyncGenerator<Questions> {
    const [askedCards, askedBoards] = [new Set<Id>(), new Set<Id>()]
    const groups = [...this.groups]
    const homes = groups.map((group) => this.homeOf(group))
    if (!isCrossed && !groups.length && !this.isStirred()) return
    for (;;) {
      const boards = this.boards(homes)
      const cards = services.cardStore
        .scopedByProject(this.project, false)
        .query({ _temp: Matchers.isFalsy })
        .toArray()
      const touched = isCrossed ? [...this.touchedCards(cards), ...boards] : []
      // Each of these goes through all cards.
      await nextTask()
      const cardIds = firstTime([...touched, ...unfitCards(boards, cards)], askedCards)
      await nextTask()
      const unfit = unfitGroups([...boards, this.project.top_level_card_id], cards).map((group) =>
        this.homeOf(group),
      )
      const boardIds = firstTime([...(isCrossed ? homes : []), ...unfit], askedBoards)
      if (!cardIds.length && !boardIds.length) return
      yield { cardIds, boardIds, groups }
    }
  }

  private isStirred(): boolean {
    return Object.values(services.cardStore.stirred).some(({ size }) => size > 0)
  }

  private homeOf({ parent_id }: CardGroup): Id {
    return parent_id ?? this.project.top_level_card_id
  }

  private boards(homes: Id[]): Id[] {
    const { cardStore } = services
    const parents = [...this.cards].flatMap((id) => cardStore.tryGet(id)?.parent_id ?? [])
    const ids = new Set([...parents, ...homes, ...cardStore.stirred.parents])
    return [...ids].filter((id) => cardStore.tryGet(id)?.project_id === this.project.id)
  }

  /** An order that adds up may still be another one than the server's. */
  private touchedCards(cards: Card[]): Id[] {
    const { groups, places } = services.cardStore.stirred
    const [first, last] = [Math.min(...places), Math.max(...places)]
    const isShifted = (card: Card) =>
      (card.position >= first && card.position <= last) || card.groups.some(({ id }) => groups.has(id))
    return [...this.cards, ...cards.filter(isShifted).map(({ id }) => id)]
  }
}

function unfitCards(boardIds: Id[], cards: Card[]): Id[] {
  const boards = boardIds.flatMap((id) => services.cardStore.tryGet(id) ?? [])
  const unfit = boards.flatMap((board) => {
    const children = cards.filter(({ parent_id }) => parent_id === board.id)
    const isRight = isCounted(children, board.nb_children, board.nb_finished_children)
    return [...(isRight ? [] : [board]), ...misplaced(children)]
  })
  return [...tied(cards), ...unfit].map(({ id }) => id)
}

/** Those of an organisation hang on no board. They also count cards of other workspaces, so they cannot be checked. */
function unfitGroups(boardIds: Id[], cards: Card[]): CardGroup[] {
  const groups = services.cardGroupStore
    .query({ parent_id: Matchers.any(boardIds), is_archived: false })
    .toArray()
  const lineOf = (group: CardGroup) =>
    groups.filter(({ type_id, parent_id }) => type_id === group.type_id && parent_id === group.parent_id)
  return [...miscounted(groups, cards), ...groups.filter((group) => !isInOrder(lineOf(group), 1))]
}

function firstTime(ids: Id[], seen: Set<Id>): Id[] {
  return ids.filter((id) => !seen.has(id) && seen.add(id))
}
