import { db, type StoredCard, type StoredProject } from '../../db.ts'

export const projectOf = (card: StoredCard): StoredProject => db.projects.need(card.project_id)
export const topCardOf = (project: StoredProject): StoredCard => db.cards.need(project.top_level_card_id)

/** Neither archived nor a template: what lists show and counters count. */
export const isLive = (card: StoredCard): boolean => !card.is_archived && !card.is_template

export const inOrder = (a: StoredCard, b: StoredCard): number => a.position - b.position || a.id - b.id

export const childrenOf = (card: StoredCard): StoredCard[] =>
  db.cards.where(({ parent_id }) => parent_id === card.id).sort(inOrder)

/** Every card below these of one project, at any depth. */
export function descendantsOf(...cards: StoredCard[]): StoredCard[] {
  const children = new Map<number | null, StoredCard[]>()
  for (const other of db.cards.where(({ project_id }) => project_id === cards[0]?.project_id)) {
    const siblings = children.get(other.parent_id)
    if (siblings) siblings.push(other)
    else children.set(other.parent_id, [other])
  }
  const found = new Set(cards.flatMap(({ id }) => children.get(id) ?? []))
  for (const { id } of found) for (const child of children.get(id) ?? []) found.add(child)
  return [...found].sort(inOrder)
}

/** The cards above, from the project's top-level card down to the parent. */
export function ancestorsOf(card: StoredCard): StoredCard[] {
  const parent = db.cards.get(card.parent_id)
  return parent ? [...ancestorsOf(parent), parent] : []
}

/** Mirrors show the fields, state and cover of another card, and hand writes on to it. */
export const sourceOf = (card: StoredCard): StoredCard =>
  card.is_link && !card.link_has_own_attributes ? (db.cards.get(card.link_id) ?? card) : card

export const isBroken = (card: StoredCard): boolean => card.is_link && !db.cards.get(card.link_id)

/** What charts and formulas count: the cards that boards show, at any depth. */
export const countedCards = (projects: StoredProject[]): StoredCard[] =>
  projects.flatMap((project) => descendantsOf(topCardOf(project))).filter(isLive)
