/*
 * Sorts the cards that a search found and, if asked, splits them by workspace.
 */
import { services } from '@/app/registry'
import type { Card } from '@/services/records'

export interface Arrangement {
  groupBy: 'nothing' | 'project'
  sortBy: 'title' | 'ref'
  reverse: boolean
}

export interface ResultGroup {
  /** Absent, as is the title, when all cards stand in one group. */
  id?: string
  title?: string
  cards: Card[]
}

const titles = new Intl.Collator()
const comparisons = {
  title: (a: Card, b: Card) => titles.compare(a.title, b.title),
  ref: (a: Card, b: Card) => a.ref - b.ref,
}

export function arrange(found: readonly Card[], { groupBy, sortBy, reverse }: Arrangement): ResultGroup[] {
  // Sorts a copy, as sort and reverse change the array they work on.
  const cards = [...found].sort(comparisons[sortBy])
  if (reverse) cards.reverse()
  if (groupBy === 'nothing') return [{ cards }]
  // Groups follow the workspace ids in ascending order, whatever the cards are sorted by: cards
  // from workspaces 2, 1, 2 give the groups 1 and 2. Inside a group the cards keep their sorted
  // order.
  const ids = [...new Set(cards.map(({ project_id }) => project_id))].sort((a, b) => a - b)
  return ids.map((id) => ({
    id: `project-${id}`,
    title: services.projectStore.tryGet(id)?.title,
    cards: cards.filter(({ project_id }) => project_id === id),
  }))
}
