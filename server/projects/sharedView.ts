/*
 * Works out what a shared view shows to a guest: its cards, and the view itself with as much of
 * the project as its mode needs. The mode decides the path: logs take their cards from the stream,
 * files from attributes that hold matching files, and board-like modes from the view's board and
 * filter. cardsOfView chooses the cards and cardInView then cuts each one down for the same mode,
 * so the two must agree on how modes are treated.
 */
import type { Card } from '../../src/services/records.ts'
import { filterCards, valuesOf } from '../cards/rules/queries.ts'
import { descendantsOf, isLive } from '../cards/rules/tree.ts'
import { db, type StoredCard, type StoredView } from '../db.ts'
import { Refusal } from '../refusal.ts'
import { analyticsOf } from '../reports/charts.ts'
import { viewAnswer } from './answers.ts'
import { guestProject, namedCard, withGuestFields, withoutDefinitions, wholeCard } from './guestAnswers.ts'
import { logTypeOf, streamOfView } from './sharedStream.ts'

/**
 * Logs and files are listed here as well, although cardsOfView still names cards for them before
 * it asks showsCards.
 */
const modesWithoutCards = new Set(['report', 'forms', 'form', 'files', 'activities', 'logs'])
const showsCards = ({ mode }: StoredView) => !modesWithoutCards.has(mode)

function boardOf({ project_id, card_ref }: StoredView): StoredCard {
  // A view without card_ref belongs to the card with ref 0.
  const board = db.cards.first((card) => card.project_id === project_id && card.ref === (card_ref ?? 0))
  // No other board may take the place of the one that was shared.
  if (!board) throw new Refusal(404, 'This link is no longer shared')
  return board
}

/**
 * Gives the card's file attributes with just the files whose names contain the filter, in upper or
 * lower case: "plan" keeps "Floor Plan.pdf". Attributes left without files drop out, so an empty
 * result means that the card has nothing to show.
 */
function filesOf(card: StoredCard, view: StoredView) {
  const { filter = '' } = (view.mode_options ?? {}) as { filter?: string }
  return valuesOf(card).flatMap((entry) => {
    if (entry.type !== 'files') return []
    const files = (entry.value ?? []) as { name: string }[]
    const value = files.filter(({ name }) => name.toLowerCase().includes(filter.toLowerCase()))
    return value.length ? { ...entry, value } : []
  })
}

/** The cards that a shared view shows or names. */
export function cardsOfView(view: StoredView): StoredCard[] {
  if (view.mode === 'logs') {
    // Several entries may concern one card; the set of ids gives it once.
    const ids = new Set(streamOfView(view).map(({ card_id }) => card_id))
    return db.cards.where(({ id }) => ids.has(id))
  }
  if (view.mode === 'files') {
    return db.cards.where((card) => card.project_id === view.project_id && filesOf(card, view).length > 0)
  }
  if (!showsCards(view)) return []
  const board = boardOf(view)
  // With include_archived just templates are left out, otherwise whatever is not live. Cards
  // deeper than the board's own need include_descendants.
  const shown = descendantsOf(board).filter(
    (card) =>
      (view.include_archived ? !card.is_template : isLive(card)) &&
      (view.include_descendants || card.parent_id === board.id),
  )
  return filterCards(shown, view.filter, null)
}

/** As much of a card as the view's mode shows. */
export function cardInView(card: StoredCard, view: StoredView): Card {
  if (view.mode === 'logs') return namedCard(card)
  // Title and path are blanked, so a file appears without telling which card it hangs on.
  if (view.mode === 'files')
    return { ...namedCard(card), title: '', path: [], attributes: filesOf(card, view) }
  return wholeCard(card)
}

/** Those that anybody may fill in. */
const formsOfView = ({ project_id }: StoredView) =>
  db.requestForms.where((form) => form.project_id === project_id && form.public_permission === 2)

export function sharedView(view: StoredView) {
  const hasCards = showsCards(view)
  // The board is looked up in modes without cards too, so a link to any view ends once its board
  // is gone.
  const whole = guestProject(
    db.projects.need(view.project_id),
    boardOf(view),
    hasCards ? cardsOfView(view) : [],
  )
  const project = hasCards ? whole : withoutDefinitions(whole)
  // False for other modes and undefined for a project without log types; both lead to an empty
  // list below.
  const logType = view.mode === 'logs' && logTypeOf(view)
  return {
    ...viewAnswer(view),
    is_filtered: !!view.filter,
    project: {
      ...project,
      log_types: logType ? [withGuestFields(logType)] : [],
      ...(view.mode === 'forms' && { request_forms: formsOfView(view) }),
    },
    group_types: project.group_types,
    activities: streamOfView(view),
    ...(view.mode === 'report' && { analytics: analyticsOf(view) }),
  }
}
