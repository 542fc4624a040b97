import type { Card, Project } from '@/services/records'
import { isCard, type BrowserChoice, type Owner } from '../pickers/choice'

/** The browser has no id for the user's own space. */
const isSameOwner = (chosen: Owner, owner: Project['owner']) =>
  chosen.type === owner.type && (owner.type === 'user' || chosen.id === owner.id)

/** Why a card of the workspace `home` cannot go where the browser points, if it cannot. */
export function moveObstacle(
  card: Card,
  home: Project,
  { card: board, org, team }: BrowserChoice,
): 'inside itself' | 'there already' | undefined {
  if (isCard(board)) {
    if (board.id === card.id || board.path?.some(({ id }) => Number(id) === card.id)) return 'inside itself'
  } else if (board && !card.parent_id && isSameOwner(org, home.owner) && team?.id === home.team?.id)
    return 'there already'
}
