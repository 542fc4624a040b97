import { _ } from '@/app/common/translation'
import { withServices } from '@/app/registry'
import type { ApiFailure, ApiResponse, OnFailure } from '@/services/apiTypes'
import type {
  Card,
  CardComment,
  CardLog,
  CardReminder,
  Id,
  ProjectLogType,
  RequestForm,
} from '@/services/records'
import { nowInSeconds, quietly, type OnRefused } from './cardWrites'
import { FieldWrites } from './fieldWrites'
import { neighbours } from './neighbours'

declare module '@/app/main/offlineSync' {
  interface OfflineWrites {
    cardComment: NewComment
  }
}

interface NewComment {
  card_id: Id
  project_id: number
  message: string
  show_in_request: boolean
}

type OnComment = (comment: CardComment) => void
type CardRequest = NonNullable<Card['from_request']>

/**
 * Writes what stands beside a card: comments, logs, reminders, subscriptions and the tracking page of its request.
 */
export class StreamWrites extends withServices(
  FieldWrites,
  'card_remindersService',
  'card_streamService',
) {
  /** Without a connection the comment shows as waiting, and `done` hears of that one. */
  postComment(card: Card, message: string, done?: OnComment, failed?: OnRefused): void
  postComment(
    card: Card,
    message: string,
    showInRequest?: boolean,
    done?: OnComment,
    failed?: OnRefused,
  ): void
  postComment(
    card: Card,
    message: string,
    showInRequest?: boolean | OnComment,
    done?: OnComment | OnRefused,
    failed?: OnRefused,
  ): void {
    if (typeof showInRequest === 'function')
      return this.postComment(card, message, false, showInRequest, done as OnRefused)
    if (card._temp) return failed?.()
    const comment: NewComment = {
      card_id: card.id,
      project_id: card.project_id,
      message,
      show_in_request: showInRequest ?? false,
    }
    const tell = done as OnComment | undefined
    if (this.connectivity.connected) {
      void this.requestComment(comment)
        .post<CardComment>()
        .then(({ data }) => {
          this.addComment(data)
          tell?.(data)
        }, failed)
    } else {
      const label = _('Comment on {card}', { card: card.title })
      const syncId = this.offlineSync.push(label, 'cardComment', comment)
      tell?.(this.showWaitingComment(syncId, comment))
    }
  }

  editComment(
    card: Card,
    comment: CardComment,
    message: string,
    done?: () => void,
    failed?: OnRefused,
  ): void {
    const values = { card_id: card.id, comment_id: comment.id, message }
    void this.card_streamService.edit_comment
      .prepare(values)
      .put<CardComment>()
      .then(({ data }) => {
        neighbours.activityStore.upsert(data)
        done?.()
      }, failed)
  }
}
