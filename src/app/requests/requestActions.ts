import { forgettable } from '@/app/common/records/forgettable'
import { write, type OnRefused } from '@/app/common/records/write'
import { Injectable } from '@/app/registry'
import type { CardComment } from '@/services/records'
import { withFilesRead, type Answers } from './answers'
import type { TrackedRequest } from './requestStore'

declare module '@/app/registry' {
  interface Services {
    requestActions: RequestActions
  }
}

export class RequestActions extends Injectable('requestService', 'requestStore') {
  postComment(
    request: TrackedRequest,
    message: string,
    done?: (comment: CardComment) => void,
  ): Promise<CardComment> {
    const save = (comment: CardComment) => {
      this.requestStore.update(request, { comments: [...request.comments, comment] })
      return comment
    }
    const { post } = this.requestService.post_comment.prepare({ request_token: request.token, message })
    return write({ send: post, save, done })
  }

  updateFields(
    request: TrackedRequest,
    data: Answers,
    done?: (request: TrackedRequest) => void,
    failed?: OnRefused,
  ): Promise<TrackedRequest> {
    const save = (answer: TrackedRequest) => this.requestStore.upsert(answer)
    const send = () => {
      const { put } = this.requestService.update_request_fields.prepare({
        request_token: request.token,
        data,
      })
      return write({ send: put, save, done, failed })
    }
    return forgettable(withFilesRead(data, send, failed))
  }
}
