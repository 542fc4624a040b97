/*
 * Posts, reads again, edits and deletes the comments of cards. A new comment goes through
 * `offlineSync`, which reports it as done, refused or waiting. Edits and deletions go straight to
 * `write`, and change `activityStore` only in their `save` step, so a refused one leaves the held
 * comment as it was.
 */
import { announce } from '@/app/common/announce'
import { sendRemoval } from '@/app/common/records/sendOnce'
import {
  alerted,
  alerting,
  ifChanged,
  mayBeDone,
  quietly,
  write,
  type OnRefused,
} from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { ApiFailure } from '@/services/apiTypes'
import type { Card, CardComment } from '@/services/records'
import { silently } from '@/store'

/** The inbox knows no more of a card than this. */
type Commented = Pick<Card, 'id' | 'project_id' | 'title' | '_temp'>
type OnComment = (comment: CardComment) => void
/** The device keeps the comment until `letGo`. */
export type OnRefusedComment = (failure?: ApiFailure, letGo?: () => void) => void

/** Writes the comments of cards. */
export class CardComments extends Injectable(
  'activityStore',
  'card_streamService',
  'cardStore',
  'cardWriter',
  'offlineSync',
  'storePushUpdater',
  'unsavedComments',
) {
  /** Without an answer of the server the comment shows as waiting, and `done` hears of that one. */
  postComment(card: Commented, message: string, done?: OnComment, failed?: OnRefusedComment): void
  postComment(
    card: Commented,
    message: string,
    showInRequest?: boolean,
    done?: OnComment,
    failed?: OnRefusedComment,
  ): void
  postComment(
    card: Commented,
    message: string,
    showInRequest?: boolean | OnComment,
    done?: OnComment | OnRefusedComment,
    failed?: OnRefusedComment,
  ): void {
    // The short form has its callbacks one place further left: in `postComment(card, 'Hi', a, b)`,
    // `a` arrives as `showInRequest` and `b` as `done`. The second call puts them in their places,
    // with `false` for the flag.
    if (typeof showInRequest === 'function')
      return this.postComment(card, message, false, showInRequest, done as OnRefusedComment)
    // Nothing has been handed to `offlineSync` yet, so `failed` hears neither a reason nor a
    // `letGo`; both are optional for this case.
    if (card._temp) return failed?.()
    const { activityStore, unsavedComments } = this
    const { id: card_id, project_id } = card
    const data = { card_id, project_id, message, show_in_request: showInRequest ?? false }
    // Gathered before sending, so the ids are those of like comments that were there already, not
    // that of the new one.
    const twins = unsavedComments
      .twinsAmong(activityStore.query({ card_id }).toArray(), data)
      .map(({ id }) => id)
    const label = _('Comment on {card}', { card: card.title })
    const tell = done as OnComment | undefined
    this.offlineSync.try(
      { kind: 'cardComment', label, data, target: card_id, twins },
      {
        done([posted]) {
          unsavedComments.add(posted)
          announce(_('Comment sent'))
          tell?.(posted)
        },
        refused: (failure, letGo) => {
          // A caller with `failed` takes over the kept copy and must call `letGo` itself. Without
          // one, the copy is let go here and the user gets an alert.
          const tell = (reason?: ApiFailure) => {
            if (failed) return failed(reason, letGo)
            letGo()
            alerting()(reason)
          }
          this.cardWriter.explaining(card, tell)(failure)
        },
        waits: (id) => tell?.(unsavedComments.show({ id, data, madeAt: Date.now() })),
      },
    )
  }

  /** As it is now, before somebody rewrites it. Of one that is gone, the write will tell. */
  readComment(comment: CardComment): Promise<CardComment> {
    const card = this.cardStore.tryGet(comment.card_id)
    // While the card is up to date, the held comment is answered without a request.
    if (card && this.storePushUpdater.isUpToDate(card)) return Promise.resolve(comment)
    const { get } = this.card_streamService.get_comment(comment.card_id, comment.id)
    return alerted(
      quietly<CardComment>(get).catch((failure: ApiFailure) => {
        // Only a 404 falls back on the held comment; other failures are thrown on to `alerted`.
        if (failure.status === 404) return comment
        throw failure
      }),
    )
  }

  editComment(
    card: Commented,
    comment: CardComment,
    message: string,
    done?: () => void,
    failed?: OnRefused,
  ): void {
    const request = this.card_streamService.edit_comment.prepare({
      card_id: card.id,
      comment_id: comment.id,
      message,
    })
    const lookUp = ifChanged<CardComment>(this.card_streamService.get_comment(card.id, comment.id).get, {
      message,
    })
    const save = (edited: CardComment) => void this.activityStore.upsert(edited)
    void write({ about: card, send: request.put, lookUp, save, done, failed })
  }

  deleteComment(card: Commented, comment: CardComment, done?: () => void, failed?: OnRefused): void {
    const save = () => {
      this.activityStore.removeAll({ id: comment.id })
      this.cardWriter.touch(card, -1)
    }
    const send = sendRemoval(this.card_streamService.delete_comment(card.id, comment.id).delete)
    // The caller's `failed` replaces just the alert, not the reload, which runs on its own while
    // the failure is reported.
    const tell: OnRefused = (failure) => {
      // It may be gone all the same.
      if (mayBeDone(failure)) void silently(() => this.activityStore.loader().loadAllForCard(card))
      ;(failed ?? alerting())(failure)
    }
    void write({ about: card, send, save, done, failed: tell })
  }
}
