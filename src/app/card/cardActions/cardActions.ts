import { appEvents } from '@/app/common/appEvents'
import { _ } from '@/app/common/translation'
import { withServices } from '@/app/registry'
import type { OnFailure } from '@/services/apiTypes'
import type { Card, Id, Project } from '@/services/records'
import { BoardMoves } from './boardMoves'

declare module '@/app/registry' {
  interface Services {
    cardActions: CardActions
  }
}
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

/** All that the user does to cards. The operations stand in the classes that this one builds on. */
export class CardActions extends withServices(BoardMoves, 'boardContext') {
  /** Changes all cards of a set in one go. `done` hears that the server has begun; the push channel tells the end. */
  batch(
    project: Pick<Project, 'id'>,
    operation: BatchOperation,
    params: object,
    batchParams: BatchParams,
    done?: () => void,
    failed?: OnFailure,
  ): void {
    const begin = () => {
      appEvents.emit('projectBatchStart')
      this.swalService.showProcessingMessage(_('Batch operation in progress'), 'batch')
      done?.()
    }
    const send = (cards: BatchCards) => {
      // For the server, no card at all might mean every card.
      if (cards.card_ids && !cards.card_ids.length) return done?.()
      const values = { project_id: project.id, operation, params, ...cards }
      this.projectsService.batch_card_actions.prepare(values).post(begin, failed)
    }
    const cards = typeof batchParams === 'function' ? batchParams(operation) : batchParams
    void Promise.resolve(cards).then(send, failed ?? this.swalService.makeAutoHttpErrorHandler([400, 403]))
  }

  /** The cards that a board shows when the batch is sent, or those in one of its groups. */
  batchOfBoard(board: Card, group?: { id: Id } | null, filter?: () => string | null): BatchParams {
    return async (operation) => {
      const { boardContext, cardStore } = this
      const isRestored = operation === 'restore'
      const with_archived = isRestored || (operation === 'delete' && boardContext.areArchivedIncluded())
      const cards = { filter: filter?.() ?? null, group_id: group?.id ?? null, with_archived }
      if (!boardContext.areAllDescendantsIncluded()) return { ...cards, parent_id: board.id }
      if (board.parent_id === null) return { ...cards, parent_id: null }
      // The server cannot be asked for all cards below a board, but for these.
      if (isRestored) await cardStore.loader().loadArchivedDescendantsOf(board)
      const isArchived = isRestored || (with_archived ? undefined : false)
      const shown = group
        ? cardStore.scopedByParentAndGroup(board, group, isArchived, true)
        : cardStore.scopedByParent(board, isArchived, true)
      return {
        ...cards,
        parent_id: null,
        card_ids: shown
          .query()
          .filter(({ _temp }) => !_temp)
          .pluck('id'),
      }
    }
  }
}
