/*
 * Posts comments to a tracked request and sends its corrected answers, both under the request's
 * token. Each method hands `write` a way to send and a `save` that brings the outcome into
 * `requestStore`.
 */
import { forgettable } from '@/app/common/records/forgettable'
import { makeTurns } from '@/app/common/records/makeTurns'
import { sendAgain, sendOnce, type Creation } from '@/app/common/records/sendOnce'
import { quietly, write } from '@/app/common/records/write'
import { Injectable } from '@/app/registry'
import type { CardComment } from '@/services/records'
import { reportRefusal, withFilesRead, type Answers } from './answers'
import type { TrackedRequest } from './requestStore'

declare module '@/app/registry' {
  interface Services {
    requestActions: RequestActions
  }
}

export class RequestActions extends Injectable('requestService', 'requestStore') {
  /**
   * Shared by the whole service, so comments on different requests go through the same turns.
   */
  private readonly inTurn = makeTurns()

  postComment(request: TrackedRequest, message: string): Promise<CardComment> {
    const save = (comment: CardComment) => {
      this.requestStore.update(request, { comments: [...request.comments, comment] })
      return comment
    }
    const { post } = this.requestService.post_comment.prepare({ request_token: request.token, message })
    const find: Creation<CardComment>['find'] = async (isNew) => {
      const { comments } = await quietly<TrackedRequest>(this.requestService.get_request(request.token).get)
      // The same words alone could match an older comment, hence `isNew`. Trimming lets "Thanks "
      // find "Thanks".
      return comments.find((one) => isNew(one) && one.message.trim() === message.trim())
    }
    // `request.comments` is read inside this function, so `known` is the list as it stands when
    // the turn comes.
    return this.inTurn(() =>
      write({ send: sendOnce(post, { of: request, known: request.comments, find }), save }),
    )
  }

  /**
   * `data` must hold the answers to all questions of the form, since the server empties those that
   * aren't sent.
   */
  updateFields(request: TrackedRequest, data: Answers): Promise<TrackedRequest> {
    const save = (answer: TrackedRequest) => this.requestStore.upsert(answer)
    const send = () => {
      const { put } = this.requestService.update_request_fields.prepare({
        request_token: request.token,
        data,
      })
      return write({ send: sendAgain(put), save, alert: reportRefusal })
    }
    return forgettable(withFilesRead(data, send))
  }
}
