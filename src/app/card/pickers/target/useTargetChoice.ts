import { shallowReactive } from 'vue'
import { services } from '@/app/registry'
import type { Card, CardGroup, Project } from '@/services/records'
import { silently } from '@/store'
import { isCard, type BrowserChoice, type Pickable, type Place } from '../choice'

/** A board, and groups on it. */
export interface CardTarget extends Place {
  project: Project
  board: Card
  groups: CardGroup[]
}

export interface TargetChoice {
  /** What the browser last reported. */
  choice?: BrowserChoice
  groups: CardGroup[]
  /** Whether the board has groups to offer. */
  canSelectGroups: boolean
}

/** The card's workspace; for a workspace itself, a new one beside it. */
function defaultTarget(card: Card): Pickable | undefined {
  const project = services.projectStore.tryGetForCard(card)
  if (!project) return undefined
  return project.top_level_card.id === card.id
    ? { id: 'new', project_id: project.id }
    : project.top_level_card
}

/** Without those that hold the choices of a field. */
function groupsOf(card: Card): CardGroup[] {
  const { cardGroupStore, cardGroupTypeStore } = services
  return card.groups.flatMap(({ id }) => {
    const group = cardGroupStore.tryGet(id)
    const type = group && cardGroupTypeStore.tryGet(group.type_id)
    return group && type && !type.attribute_id ? group : []
  })
}

function isOnBoard({ scope, type_id, parent_id }: CardGroup, board: Card): boolean {
  const { cardGroupTypeStore, cardStore } = services
  if (scope === 'org') return !!cardGroupTypeStore.tryGet(type_id)?.used_by.includes(board.project_id)
  if (scope === 'project') return cardStore.tryGet(parent_id)?.project_id === board.project_id
  return parent_id === board.id
}

/** Where a card is to go. It keeps those of its groups that the chosen board has too. */
export function useTargetChoice(card?: Card | null) {
  const state = shallowReactive<TargetChoice>({ groups: [], canSelectGroups: false })
  let brought: CardGroup[] | undefined = card ? groupsOf(card) : []

  function handleSelectionUpdate(choice: BrowserChoice): void {
    const board = choice.card
    state.choice = choice
    if (!isCard(board)) return void Object.assign(state, { groups: [], canSelectGroups: false })
    state.groups = (brought ?? state.groups).filter((group) => isOnBoard(group, board))
    brought = undefined
    void silently(async () => {
      const available = await services.cardGroupStore.loader().loadAllAvailableForCard(board)
      if (state.choice === choice) state.canSelectGroups = available.length > 0
    })
  }

  /** None until a board is chosen. */
  function target(): CardTarget | undefined {
    if (!state.choice) return undefined
    const { org, team, project, card: board } = state.choice
    return project && isCard(board) ? { org, team, project, board, groups: state.groups } : undefined
  }

  return { state, target, handleSelectionUpdate, defaultSelectedCard: card && defaultTarget(card) }
}
