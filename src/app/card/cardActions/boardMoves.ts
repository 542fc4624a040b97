import { followJob } from '@/app/common/jobs/followJob'
import { poll } from '@/app/common/jobs/jobs'
import { forgettable } from '@/app/common/records/forgettable'
import { madeHere } from '@/app/common/records/madeHere'
import { sendOnce, type Creation } from '@/app/common/records/sendOnce'
import { write, type OnRefused } from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { newWorkspace } from '@/app/project/newWorkspace'
import { Injectable } from '@/app/registry'
import type { Send } from '@/services/apiTypes'
import type { Card, Id, Project } from '@/services/records'
import { Matchers } from '@/store'
import { groupsIn, type GroupList } from './cardCreation'
import { newCard, standsIn } from './newCard'

/** Where a card goes: to a board and groups of it or, without a board, to a workspace of its own. */
export interface MoveTarget {
  board?: Card | null
  groups?: GroupList
  /** The owner of the new workspace; an `org` of another type than "org" is the user's personal space. */
  org?: { id: number; type?: string } | null
  team?: { id: number } | null
  isCopy?: boolean
}

export interface CardMoveSteps {
  /** Asks the user, and calls `accept` when the answer is yes. Moves within a workspace are not asked for. */
  confirm: (accept: () => void) => void
  /** With the slug of its new workspace, when the card was a workspace before. A copy may stay unnamed. */
  cardDone?: (card?: Card, projectSlug?: string) => void
  /** Without the workspace, when it is that of a copied card. */
  projectDone?: (project?: Project) => void
  /** Reports the refusal. */
  failed?: OnRefused
}

interface Job {
  /** 0 when the answer that names it got lost. */
  async_id: number
  card_id?: number
}

interface Conversion {
  send: Send
  /** The board that the card then stands on. Without it, an answer that gets lost is a failure. */
  parent_id?: Id | null
  message: string
  failureText: string
  failed?: OnRefused
}

/** Moves cards to other boards, and turns cards into workspaces and back. */
export class BoardMoves extends Injectable(
  'cardGroupStore',
  'cardsService',
  'cardStore',
  'cardWriter',
  'projectActions',
  'projectsService',
  'projectStore',
  'swalService',
) {
  moveTo(card: Card, target: MoveTarget, steps: CardMoveSteps): void {
    const { board, org, team, isCopy = false } = target
    const { confirm, projectDone, failed } = steps
    const isBoard = card.parent_id === null
    if (!board) {
      if (!org) return
      confirm(() => {
        if (isBoard) {
          const project = this.projectStore.get(card.project_id)
          void this.projectActions.moveTo(project, org, team, isCopy, failed).then(projectDone)
        } else this.holdDuring(this.toProject(card, target, steps), card)
      })
    } else if (board.project_id === card.project_id) this.toBoard(card, board, target, steps)
    else {
      confirm(() => {
        if (!isBoard) this.toBoard(card, board, target, steps)
        else if (!isCopy) this.holdDuring(this.toCard(card, board, target, steps), card)
        else void this.swalService.error(_('Converting workspace to card with copy is temporarily disabled'))
      })
    }
  }

  /** Whoever has the card open would be told that somebody else has moved it. */
  private holdDuring(conversion: Promise<void>, card: Card): void {
    const lock = this.cardStore.lock(card)
    void forgettable(conversion.finally(() => lock.success()))
  }

  private toBoard(
    card: Card,
    board: Card,
    { groups, isCopy }: MoveTarget,
    { cardDone, failed }: CardMoveSteps,
  ): void {
    const values = { parent_id: board.id, group_id: groupsIn(groups).map(({ id }) => id) }
    if (isCopy) {
      const { post } = this.cardsService.copy.prepare({ card_id: card.id, ...values })
      const made = newCard(`from ${card.id} in ${board.id}`, board.project_id, {
        parent_id: board.id,
        title: Matchers.contains(card.title),
        groups: standsIn(values.group_id),
      })
      const save = (answer: Card | null) => {
        if (!answer) return undefined
        const copy = this.cardWriter.insertCreated(answer)
        if (copy.nb_children) this.cardWriter.loadBelow(copy)
        return copy
      }
      void write({ about: card, send: sendOnce(post, made), save, done: cardDone, failed })
      return
    }
    const before = card.parent_id
    this.cardWriter.write<Card | null>(card, {
      send: ({ id }) => this.cardsService.relocate.prepare({ card_id: id, ...values }).post,
      lookUp: async (held) => {
        const found = await this.cardWriter.find(held)
        const isIn = (group: Id) => found?.groups.some(({ id }) => id === group)
        return found?.parent_id === board.id && values.group_id.every(isIn) ? found : undefined
      },
      save: (answer) => {
        if (!answer) return this.cardWriter.reload(card)
        const moved = this.cardWriter.merge(answer, true)
        this.reloadBelow(moved)
        // The cards below have come along, perhaps out of groups that still count them.
        if (moved.nb_children && before !== null)
          void this.cardGroupStore.loader().loadAllAvailableForCard({ id: before })
      },
      told: () => _('This card has been moved to another board'),
      done: cardDone && ((moved) => cardDone(moved)),
      failed,
    })
  }

  private async toProject(
    card: Card,
    { org, team, isCopy }: MoveTarget,
    { projectDone, failed }: CardMoveSteps,
  ): Promise<void> {
    const org_id = org?.type === 'org' ? org.id : null
    const values = { card_id: card.id, org_id, team_id: team?.id ?? null, with_copy: isCopy }
    const { post } = this.cardsService.convert_to_project.prepare(values)
    const job = await this.convert(card, {
      send: isCopy ? sendOnce(post, newBoardFrom(card, org_id, team?.id)) : post,
      parent_id: isCopy ? undefined : null,
      message: _('Your card is being converted into a workspace'),
      failureText: _(
        'An error occured while converting your card, please try again later or contact our support team',
      ),
      failed,
    })
    // The workspace shows by itself, as the push channel tells of it.
    if (isCopy && !job?.async_id) return projectDone?.()
    const converted = await this.cardStore.loader().get.load((isCopy && job?.card_id) || card.id)
    this.reloadBelow(converted)
    const project = await this.projectStore.loader().get.load(converted.project_id)
    this.projectStore.update(project, { dashboard_group: org_id ?? 'user' })
    if (isCopy) projectDone?.()
    else projectDone?.(project)
  }

  private async toCard(
    card: Card,
    board: Card,
    { groups }: MoveTarget,
    { cardDone, failed }: CardMoveSteps,
  ): Promise<void> {
    const { project_id } = card
    const group_id = groupsIn(groups).map(({ id }) => id)
    const values = { project_id, parent_id: board.id, group_id, position: null }
    const request = this.projectsService.convert_project_to_card.prepare(values)
    await this.convert(card, {
      send: request.post,
      parent_id: board.id,
      message: _('Your workspace is being converted to a card'),
      failureText: _(
        'An error occured while converting your workspace, please try again later or contact our support team',
      ),
      failed,
    })
    const converted = await this.cardStore.loader().get.load(card.id)
    this.reloadBelow(converted)
    const { slug } = await this.projectStore.loader().get(converted.project_id)
    // Nothing has changed if the job has failed.
    if (converted.project_id !== project_id && this.projectStore.exists(project_id))
      this.projectStore.removeById(project_id)
    cardDone?.(converted, slug)
  }

  /** Settles when the server has done its work. Without its answer there is no job to follow, only the card itself. */
  private async convert(
    card: Card,
    { send, parent_id, message, failureText, failed }: Conversion,
  ): Promise<Job | null> {
    const lookUp = async () => {
      if (parent_id === undefined) return undefined
      this.swalService.showProcessingMessage(message, 'async')
      const isThere = (found: Card | null) => found?.parent_id === parent_id
      const look = poll(() => this.cardWriter.find(card), isThere, { factor: 2, limit: 4 })
      const found = await look.finally(() => this.swalService.hideProcessingMessage('async'))
      return found ? null : undefined
    }
    const job = await write<Job | null>({ about: card, send, lookUp, failed })
    if (job?.async_id) await followJob(job, message, failureText)
    return job
  }

  /** The cards below have moved along. Those that cannot be had any more are gone. */
  private reloadBelow(card: Card): void {
    const { cardStore } = this
    const held = (isArchived: boolean) => cardStore.scopedByParent(card, isArchived, true).query().toArray()
    const dropping = (isArchived: boolean) => () => void cardStore.removeMany(held(isArchived))
    const loader = cardStore.loader()
    if (card.nb_children || held(false).length) loader.loadDescendantsOf(card).catch(dropping(false))
    if (held(true).length) loader.loadArchivedDescendantsOf(card).catch(dropping(true))
  }
}

/** For `sendOnce`: the copy of a card, which is there at once, or the workspace that a job makes of it. */
function newBoardFrom({ id, project_id, title }: Card, org_id: number | null, team_id?: number) {
  const copy = newCard(`conversion of ${id}`, project_id, { title: Matchers.contains(title) })
  const workspace = newWorkspace({ org_id, title, source: id })
  // Both are numbered from 1.
  const apart = (project: { id: Id }) => ({ id: `workspace ${project.id}` })
  const find: Creation<Job>['find'] = async (isNew, since) => {
    const isNewWorkspace = (project: { id: Id }) =>
      isNew(apart(project)) && !madeHere.has('workspace', project.id)
    const made = (await copy.find(isNew, since)) ?? (await workspace.find(isNewWorkspace, since))
    return made && { async_id: 0 }
  }
  return { ...copy, details: team_id, known: [...copy.known, ...Array.from(workspace.known, apart)], find }
}
