/*
 * Turns a card into a workspace of its own and a workspace into a card. Both handlers check the
 * request first and do the work in a job that startJob() is given. Within a job the order matters:
 * group types and card types are enabled in the destination first, then the card moves with what
 * is below it, and counters and messages follow at the end.
 */
import { db, type StoredProject } from '../db.ts'
import { startJob } from '../jobs.ts'
import { projectIn } from '../projects/answers.ts'
import { closeProject, createProject } from '../projects/create.ts'
import { targetIn } from '../projects/projects.ts'
import { push } from '../push.ts'
import { badRequest } from '../refusal.ts'
import { demandProjectManager } from '../rights.ts'
import { route } from '../routes.ts'
import { cardOf, groupsNamed } from './access.ts'
import { moveToBoard, settle } from './rules/changes.ts'
import { copyCard } from './rules/copies.ts'
import { announce } from './rules/journal.ts'
import { settleLabels } from './rules/labels.ts'
import { demandOpen, enter } from './rules/membership.ts'
import { childrenOf, descendantsOf, projectOf, topCardOf } from './rules/tree.ts'
import type { SharedType } from './types.ts'

/** Boards keep their groups and cards their types only where the contexts and card types are enabled. */
function enable(types: SharedType[], from: StoredProject, to: StoredProject): void {
  // Types that the old workspace does not use, or the new one already has, are left as they are.
  // With from 1 and to 2, used_by [1] becomes [1, 2], and the type no longer counts as specific to
  // one project.
  for (const type of types) {
    if (!type.used_by.includes(from.id) || type.used_by.includes(to.id)) continue
    type.used_by.push(to.id)
    type.is_project_specific = false
  }
  settleLabels()
}

/** What belongs to one workspace alone goes with its cards, and stays out of all others. */
function handOver(types: SharedType[], from: StoredProject, to: StoredProject): void {
  // A specific type is moved, not shared: used_by [1] becomes [2]. The enable() below then passes
  // it over, since it no longer names the old workspace, and it stays specific. A shared one with
  // [1, 3] becomes [1, 3, 2] there.
  for (const type of types) {
    if (type.is_project_specific && type.used_by.includes(from.id))
      Object.assign(type, { used_by: [to.id], owner: to.owner })
  }
  enable(types, from, to)
}

/** A card becomes the main board of a new workspace, with all below it; with a copy, the card stays where it was. */
route('cards.convert_to_project', 'POST', (call) => {
  const original = cardOf(call, 'EDIT')
  if (original.parent_id === null) throw badRequest('This card is a workspace already')
  const target = targetIn(call)
  // The copy goes to the original's own board and is then converted in its place.
  const card = call.flag('with_copy')
    ? copyCard(original, db.cards.need(original.parent_id), [], call)
    : original
  settle(card)
  const job = startJob(call.user, () => {
    // The old project and the ids are noted before the move, as projectOf(card) gives another
    // project afterwards.
    const from = projectOf(card)
    const gone = [...descendantsOf(card), card].map(({ id }) => id)
    const project = createProject(call.user, { title: card.title, ...target })
    // A new project comes with a main board of its own. The card is first moved below it, which
    // brings it into the project, and then takes its place.
    const placeholder = topCardOf(project)
    const ofAll = db.groupTypes.where(({ scope }) => scope === 'org')
    enable([...ofAll, ...db.models.all()], from, project)
    moveToBoard(card, placeholder)
    // The new project's groups must be hung on the card before the placeholder is deleted, or they
    // would point to a board that is gone.
    for (const group of db.groups.where(({ parent_id }) => parent_id === placeholder.id))
      group.parent_id = card.id
    // Having no parent is what marks a main board, and without a board above it the card can be in
    // no groups.
    Object.assign(card, { parent_id: null, ref: 0, position: 0, board_created: true, groups: [] })
    project.top_level_card_id = card.id
    db.cards.delete(placeholder.id)
    settle(card)
    // For the clients in the old workspace the cards have disappeared, so they are told card by
    // card.
    for (const id of gone) push.toRoom(from, 'card_deleted', [id], call.sid)
    push.toUser(call.user, 'join_project')
  })
  return { ...job, card_id: card.id }
})

/** The reverse: a workspace becomes one card of another. */
route('projects.convert_project_to_card', 'POST', (call) => {
  const project = projectIn(call)
  demandProjectManager(call.user, project)
  const board = cardOf(call, 'CREATE', 'parent_id')
  // Otherwise the main board would end up below itself.
  if (board.project_id === project.id) throw badRequest('A workspace cannot become a card of itself')
  const groups = groupsNamed(call)
  for (const group of groups) demandOpen(group, board, call.user)
  // The status is set and told before the job starts, so that clients see the workspace as busy;
  // giveUp() sets it back to null.
  project.status = 'converting'
  push.toRoom(project, 'project_status_changed', undefined, call.sid)
  const giveUp = () => {
    project.status = null
    push.toRoom(project, 'project_status_changed')
  }
  return startJob(
    call.user,
    () => {
      const card = topCardOf(project)
      // Has to come before the move, or groups and types would not be enabled where the cards
      // arrive.
      handOver([...db.groupTypes.all(), ...db.models.all()], project, projectOf(board))
      // The columns of the whole workspace are now those of one board.
      for (const group of db.groups.where(({ parent_id }) => parent_id === card.id)) group.scope = 'card'
      card.parent_id = board.id
      moveToBoard(card, board)
      // The groups belong to the new board, so the card can enter them only after it has moved
      // there.
      for (const group of groups) enter(card, group, { author: call })
      // An empty workspace becomes a plain card without a board.
      card.board_created = childrenOf(card).length > 0
      // The project is closed only after its main board has moved out with the cards below.
      closeProject(project)
      settle(card)
      for (const come of [card, ...descendantsOf(card)]) announce(call, 'card_created', come)
    },
    giveUp,
  )
})
