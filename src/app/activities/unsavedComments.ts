/*
 * Carries a new comment from the queue of waiting writes into its card's stream. The class
 * registers itself as the handler for `cardComment` and supplies the steps for such a write:
 * showing it while it waits, sending it, looking for it on the server, and confirming or refusing
 * it. Waiting and saved comments share the activity store, where `offline` marks those that wait.
 */
import { listSince } from '@/app/common/records/listSince'
import { quietly } from '@/app/common/records/write'
import { offerTextOfCard } from '@/app/common/text/offerTypedText'
import type { WaitingWrite } from '@/app/main/offline/waitingWrites'
import type { WriteKind } from '@/app/main/offline/writeKind'
import { Injectable } from '@/app/registry'
import type { ApiFailure } from '@/services/apiTypes'
import type { CardComment, Id, StreamItem, UserRef } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    unsavedComments: UnsavedComments
  }
}
declare module '@/app/main/offline/writeKind' {
  interface OfflineWrites {
    cardComment: { data: NewComment; record: CardComment }
  }
}

export interface NewComment {
  card_id: Id
  project_id: number
  message: string
  show_in_request: boolean
}

/** Comments between being typed and being saved. One that waits stands in its card's stream under its sync id. */
export class UnsavedComments
  extends Injectable('activityStore', 'card_streamService', 'cardWriter', 'currentUser', 'offlineSync')
  implements WriteKind<NewComment, CardComment>
{
  readonly makes = 'comment'

  followQueue(): void {
    this.offlineSync.register('cardComment', this, this.activityStore)
  }

  /** The user's own comments with this very text. */
  twinsAmong(items: StreamItem[], { message }: NewComment): CardComment[] {
    // A waiting entry has the same author and text as the comment it will become, so without the
    // check of `offline` it would count as its own twin. Both texts are trimmed: "Done " matches
    // "Done".
    return items.filter(
      (item): item is CardComment =>
        item.stream_type === 'comment' &&
        !item.offline &&
        item.user?.id === this.currentUser.id &&
        item.message.trim() === message.trim(),
    )
  }

  async send({ card_id, message, show_in_request }: NewComment): Promise<CardComment[]> {
    // `project_id` is not sent; it serves the entry that `show` puts in the store.
    const request = this.card_streamService.post_comment.prepare({ card_id, message, show_in_request })
    return [await quietly<CardComment>(request.post)]
  }

  /**
   * Searches what the card's stream has gained since the write was made for a twin that `isNew`
   * accepts. The answer is a list of one, in the form that `send` gives, or undefined if there is
   * none.
   */
  async findSent({ data, madeAt }: WaitingWrite<NewComment>, isNew: (comment: CardComment) => boolean) {
    const { get } = this.card_streamService.list_stream(data.card_id)
    const recent = await listSince<StreamItem>(
      madeAt,
      () => get,
      ({ date }) => Number(date),
    )
    const found = this.twinsAmong(recent, data).find(isNew)
    return found && [found]
  }

  show({ id, data, madeAt }: Pick<WaitingWrite<NewComment>, 'id' | 'data' | 'madeAt'>): CardComment {
    // Showing the same write again gives back the entry that is there, so no second one appears.
    const shown = this.activityStore.tryGet(id) as CardComment | null
    if (shown) return shown
    // `madeAt` counts milliseconds and `date` whole seconds: 1700000000999 becomes 1700000000.
    const waiting: CardComment = {
      ...data,
      id,
      date: Math.floor(madeAt / 1000),
      user: this.currentUser.embed() as UserRef,
      is_pinned: false,
      stream_type: 'comment',
      offline: true,
    }
    this.activityStore.upsert(waiting)
    return waiting
  }

  /**
   * The waiting entry is stored under the sync id and the saved comment under its own, so the
   * first has to be removed; an upsert alone would leave both in the stream.
   */
  confirm({ id }: WaitingWrite<NewComment>, posted: CardComment[]): void {
    this.activityStore.removeAll({ id })
    for (const comment of posted) this.add(comment)
  }

  /** On a card that is gone it has no place to come back to. */
  refuse(write: WaitingWrite<NewComment>, failure: ApiFailure): Promise<void> {
    const { card_id, message } = write.data
    // Settles once `explaining` has called `tell`. Only status 410 gives the write up and offers
    // its text to the user; after other failures it is not given up here.
    return new Promise((resolve) => {
      const tell = (reason?: ApiFailure) => {
        if (reason?.status === 410) {
          this.offlineSync.giveUp(write)
          offerTextOfCard(message)
        }
        resolve()
      }
      this.cardWriter.explaining({ id: card_id }, tell)(failure)
    })
  }

  /** A reload of the stream may have brought the comment already, counted. It may have been edited since. */
  add(comment: CardComment): void {
    if (this.activityStore.exists(comment.id)) return
    this.activityStore.upsert(comment)
    this.cardWriter.touch({ id: comment.card_id }, 1)
  }
}
