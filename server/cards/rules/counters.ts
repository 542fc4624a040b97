/*
 * Rebuilds the stored counters from nothing: one pass over the live cards fills two tallies, by
 * parent card and by group, and two more loops write them back, with zeros where nothing was
 * counted. Totals changed elsewhere are simply overwritten.
 */
import { db, type StoredCard } from '../../db.ts'
import { isLive } from './tree.ts'

interface Tally {
  all: number
  finished: number
}

const none: Tally = { all: 0, finished: 0 }

/**
 * 1 of 3 gives 33 and 2 of 3 gives 67; an empty tally gives 0 instead of dividing by zero.
 */
const percentage = ({ all, finished }: Tally) => (all ? Math.round((finished * 100) / all) : 0)

/** Counts the children of every card and the members of every group. One pass is cheaper than keeping differences. */
export function recount(): void {
  const children = new Map<unknown, Tally>()
  const members = new Map<unknown, Tally>()
  const count = (tallies: Map<unknown, Tally>, id: unknown, card: StoredCard) => {
    // A copy, because counting into the shared `none` would show up on everything that has no
    // cards.
    const tally = tallies.get(id) ?? { ...none }
    tally.all++
    if (card.finished) tally.finished++
    tallies.set(id, tally)
  }
  const cards = db.cards.all()
  for (const card of cards) {
    if (!isLive(card)) continue
    count(children, card.parent_id, card)
    for (const { id } of card.groups) count(members, id, card)
  }
  for (const card of cards) {
    const tally = children.get(card.id) ?? none
    card.nb_children = tally.all
    card.nb_finished_children = tally.finished
    card.nb_completed_pct = percentage(tally)
  }
  for (const group of db.groups.all()) {
    const tally = members.get(group.id) ?? none
    group.nb_cards = tally.all
    group.nb_finished_cards = tally.finished
    group.progress = percentage(tally)
  }
}
