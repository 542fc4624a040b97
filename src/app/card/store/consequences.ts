import type { Card, Id } from '@/services/records'

/** What others know of a card: its parent and its groups count it, and in its groups it takes a place. */
export interface Standing {
  parentId: Id | null
  finished: boolean
  /** Places by group. */
  places: ReadonlyMap<Id, number>
}

/** Cards that are archived, templates or not saved yet stand nowhere. */
export function standingOf(card: Card): Standing | null {
  if (card.is_archived || card.is_template || card._temp) return null
  const { parent_id: parentId, finished, groups } = card
  return { parentId, finished, places: new Map(groups.map(({ id, position }) => [id, position])) }
}

export interface CountChange {
  cards: number
  finished: number
}

/** What follows for others when cards stand in another way than before. */
export interface Consequences {
  parents: Map<Id, CountChange>
  groups: Map<Id, CountChange>
  /** The places that cards have left, by parent and group: those behind them move up. */
  gaps: Map<Id | null, Map<Id, number[]>>
}

type StandingChange = readonly [before: Standing | null, after: Standing | null]

/** The groups that cards have entered or left, or in which they have moved. */
export const groupsWithNewPlaces = (changes: readonly StandingChange[]): Id[] =>
  changes.flatMap(([before, after]) =>
    [...(before?.places.keys() ?? []), ...(after?.places.keys() ?? [])].filter(
      (id) => before?.places.get(id) !== after?.places.get(id),
    ),
  )

export function consequencesOf(changes: Iterable<StandingChange>): Consequences {
  const parents = new Map<Id, CountChange>()
  const groups = new Map<Id, CountChange>()
  const gaps: Consequences['gaps'] = new Map()
  for (const [before, after] of changes) {
    for (const [standing, sign] of [
      [before, -1],
      [after, 1],
    ] as const) {
      if (!standing) continue
      if (standing.parentId !== null) count(parents, standing.parentId, standing, sign)
      for (const id of standing.places.keys()) count(groups, id, standing, sign)
    }
    if (!before) continue
    const hasMoved = before.parentId !== after?.parentId
    for (const [groupId, place] of before.places) {
      if (hasMoved || !after?.places.has(groupId)) addGap(gaps, before.parentId, groupId, place)
    }
  }
  for (const counts of [parents, groups]) {
    for (const [id, { cards, finished }] of counts) if (!cards && !finished) counts.delete(id)
  }
  return { parents, groups, gaps }
}

function count(counts: Map<Id, CountChange>, id: Id, { finished }: Standing, sign: 1 | -1): void {
  let change = counts.get(id)
  if (!change) counts.set(id, (change = { cards: 0, finished: 0 }))
  change.cards += sign
  if (finished) change.finished += sign
}

function addGap(gaps: Consequences['gaps'], parentId: Id | null, groupId: Id, place: number): void {
  let groups = gaps.get(parentId)
  if (!groups) gaps.set(parentId, (groups = new Map<Id, number[]>()))
  const places = groups.get(groupId)
  if (places) places.push(place)
  else groups.set(groupId, [place])
}
