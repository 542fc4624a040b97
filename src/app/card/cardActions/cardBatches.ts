import { appEvents } from '@/app/common/appEvents'
import { listSince } from '@/app/common/records/listSince'
import { sendAgain, sendOnce } from '@/app/common/records/sendOnce'
import { alerting, write, type OnRefused } from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { ApiFailure } from '@/services/apiTypes'
import type { Card, Id, Project } from '@/services/records'
import { newCards } from './newCard'

declare module '@/app/common/appEvents' {
  interface AppEvents {
    /** The server has begun a batch operation. */
    projectBatchStart: []
  }
}

export type BatchOperation =
  | 'set_state'
  | 'set_attribute'
  | 'append_attribute'
  | 'pop_attribute'
  | 'clear_attribute'
  | 'relocate'
  | 'add_to_group'
  | 'remove_from_group_type'
  | 'copy'
  | 'archive'
  | 'restore'
  | 'delete'
  | 'subscribe'
  | 'unsubscribe'

/** The cards that a batch means: those that meet every condition given. */
export interface BatchCards {
  /** Query text. */
  filter?: string | null
  /** The board whose own cards are meant; null for all cards of the workspace. */
  parent_id?: Id | null
  group_id?: Id | null
  card_ids?: Id[]
  with_archived?: boolean
}

/** As they are, or as they will be when the batch is sent. */
export type BatchParams = BatchCards | ((operation: BatchOperation) => BatchCards | Promise<BatchCards>)

/** Whether there is a copy of each card among those `made` since. */
function areCopied(originals: Card[], made: Card[]): boolean {
  const countIn = (all: Card[], text: string) => all.filter(({ title }) => title.includes(text)).length
  const isCopied = ({ title }: Card) => countIn(made, title) >= countIn(originals, title)
  return originals.length > 0 && originals.every(isCopied)
}

const idsOf = (cards: Card[]): Id[] => cards.flatMap(({ id, _temp }) => (_temp ? [] : id))

/** Changes many cards with one request. */
export class CardBatches extends Injectable(
  'boardContext',
  'cardStore',
  'connectivity',
  'projectsService',
  'swalService',
) {
  /** Changes all cards of a set in one go. `done` hears that the server has begun; the push channel tells the end. */
  batch(
    project: Pick<Project, 'id'>,
    operation: BatchOperation,
    params: object,
    batchParams: BatchParams,
    done?: () => void,
    failed?: OnRefused,
  ): void {
    // A short batch may have ended before its answer is here, or the board may have. Nothing would take the message away.
    let hasEnded = false
    const deaf = appEvents.on('projectBatchEnd', () => (hasEnded = true))
    const send = (cards: BatchCards) => {
      // For the server, no card at all might mean every card.
      if (cards.card_ids && !cards.card_ids.length) {
        deaf()
        return done?.()
      }
      const values = { project_id: project.id, operation, params, ...cards }
      const save = () => {
        if (hasEnded) return
        appEvents.emit('projectBatchStart')
        // Nobody would hear of the end.
        if (this.connectivity.offline) return
        this.swalService.showProcessingMessage(_('Batch operation in progress'), 'batch')
      }
      const { post } = this.projectsService.batch_card_actions.prepare(values)
      const copies = newCards(`copies ${JSON.stringify(values)}`, project.id, async (made, isNew) => {
        const originals = (await this.listMeant(project, cards)).filter((card) => !isNew(card))
        if (!areCopied(originals, made)) return
        // With all copies there, the batch is over.
        hasEnded = true
        return made
      })
      const send = operation === 'copy' ? sendOnce(post, copies) : sendAgain(post)
      void write({ send, save, done, failed }, { release: deaf })
    }
    const cards = typeof batchParams === 'function' ? batchParams(operation) : batchParams
    void Promise.resolve(cards).then(send, (failure: ApiFailure) => {
      deaf()
      ;(failed ?? alerting())(failure)
    })
  }

  private async listMeant(
    { id: project_id }: Pick<Project, 'id'>,
    { filter, parent_id, group_id, card_ids }: BatchCards,
  ): Promise<Card[]> {
    const { list_cards } = this.projectsService
    const listed = await listSince<Card>(
      0,
      (page) => list_cards.prepare({ project_id, filter, page }).get,
      (card) => card.created_at,
    )
    return listed.filter(
      (card) =>
        (parent_id == null || card.parent_id === parent_id) &&
        (group_id == null || card.groups.some(({ id }) => id === group_id)) &&
        (!card_ids || card_ids.includes(card.id)),
    )
  }

  private heldOn(board: Card, group: { id: Id } | null | undefined, isArchived?: boolean): Card[] {
    const { boardContext, cardStore } = this
    const withDescendants = boardContext.areAllDescendantsIncluded()
    const held = group
      ? cardStore.scopedByParentAndGroup(board, group, isArchived, withDescendants)
      : cardStore.scopedByParent(board, isArchived, withDescendants)
    return held.query().toArray()
  }

  /** The cards that a board shows under its filter, or those in one of its groups. */
  shownOn(board: Card, group?: { id: Id } | null, isArchived?: boolean): Card[] {
    const { boardContext } = this
    const isListed = boardContext.listedOn(board)
    const isFound = (card: Card) => !boardContext.isActive() || boardContext.matchCard(card)
    return this.heldOn(board, group, isArchived).filter((card) => isListed(card) && isFound(card))
  }

  /** What a batch of the cards that a board shows, or those in one of its groups, is told when it is sent. */
  batchOfBoard(board: Card, group?: { id: Id } | null, filter?: () => string | null) {
    return async (operation: BatchOperation): Promise<BatchCards> => {
      const { boardContext, cardStore } = this
      const isRestored = operation === 'restore'
      const with_archived = isRestored || (operation === 'delete' && boardContext.areArchivedIncluded())
      const withDescendants = boardContext.areAllDescendantsIncluded()
      const parent_id = withDescendants ? null : board.id
      const cards = { filter: filter?.() ?? null, group_id: group?.id ?? null, with_archived, parent_id }
      // The server cannot be asked for all cards below a board, or for all that have a place on it, but for these.
      const isBelow = withDescendants && board.parent_id !== null
      // Archived cards to restore have no place on the board, and its filter finds none.
      if (isRestored) {
        if (!isBelow) return cards
        await cardStore.loader().loadArchivedDescendantsOf(board)
        return { ...cards, card_ids: idsOf(this.heldOn(board, group, true)) }
      }
      const isArchived = with_archived ? undefined : false
      const isListed = boardContext.listedOn(board)
      const hidesSome = this.heldOn(board, group, isArchived).some((card) => !isListed(card))
      // A dialog stays open before these, while colleagues may bring other cards.
      const isAsked = operation === 'delete' || operation === 'relocate'
      if (!isBelow && !hidesSome && !isAsked) return cards
      return { ...cards, card_ids: idsOf(this.shownOn(board, group, isArchived)) }
    }
  }
}
