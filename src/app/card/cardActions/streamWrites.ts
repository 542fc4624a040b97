import { appEvents } from '@/app/common/appEvents'
import { _ } from '@/app/common/translation'
import { withServices } from '@/app/registry'
import type { OnFailure } from '@/services/apiTypes'
import type {
  Card,
  CardComment,
  CardLog,
  CardReminder,
  Id,
  ProjectLogType,
  RequestForm,
  StreamItem,
  UserRef,
} from '@/services/records'
import { clockError, nowInSeconds, quietly, type OnRefused } from './cardWrites'
import { FieldWrites } from './fieldWrites'

declare module '@/app/main/offline/offlineSync' {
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
  'activityStore',
  'card_remindersService',
  'card_streamService',
  'projectLogTypeStore',
) {
  private readonly postedIds = new Set<Id>()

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
    if (!this.connectivity.offline) {
      void this.requestComment(comment)
        .post<CardComment>()
        .then(({ data }) => {
          this.addComment(data)
          tell?.(data)
        }, failed)
    } else {
      const label = _('Comment on {card}', { card: card.title })
      const syncId = this.offlineSync.push(label, 'cardComment', comment)
      const waiting = this.showWaitingComment(syncId, comment)
      tell?.(waiting)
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
        this.activityStore.upsert(data)
        done?.()
      }, failed)
  }

  deleteComment(card: Card, comment: CardComment, done?: () => void, failed?: OnRefused): void {
    const remove = () => {
      this.removeItem(comment)
      this.touchCard(card, -1)
      done?.()
    }
    void this.card_streamService.delete_comment(card.id, comment.id).delete().then(remove, failed)
  }

  /** `values` are the entries of the log's fields. The log type comes back with the fields that the log has added. */
  addLog(
    card: Card,
    type: Pick<ProjectLogType, 'id'>,
    values: readonly object[],
    date: string | null,
    done?: (log: CardLog, type: ProjectLogType) => void,
    failed?: OnFailure,
  ): void {
    this.card_streamService.add_log
      .prepare({ card_id: card.id, type: type.id, attributes: values, date, return_log_type: true })
      .post<{ log: CardLog; type: ProjectLogType }>(
        (answer) => {
          this.activityStore.upsert(answer.log)
          this.projectLogTypeStore.upsert(answer.type as object)
          this.touchCard(card)
          done?.(answer.log, answer.type)
        },
        failed ?? this.alert(_('An error occured while saving your log')),
      )
  }

  deleteLog(card: Card, log: CardLog, done?: () => void, failed?: OnRefused): void {
    const remove = () => {
      this.removeItem(log)
      this.touchCard(card)
      done?.()
    }
    void this.card_streamService.delete_log(card.id, log.id).delete().then(remove, failed)
  }

  /** `date` is in UTC, "YYYY-MM-DD HH:mm:ss". */
  addReminder(
    card: Card,
    targets: CardReminder['targets'],
    date: string,
    done?: (reminder: CardReminder) => void,
    failed?: OnFailure,
  ): void {
    this.card_remindersService.create_reminder
      .prepare({ card_id: card.id, targets, reminding_date: date })
      .post<CardReminder>(
        (reminder) => {
          this.cardReminderStore.upsert(reminder)
          done?.(reminder)
        },
        failed ?? this.alert(_('An error occured while saving your reminder')),
      )
  }

  deleteReminder(card: Card, reminder: CardReminder, done?: () => void, failed?: OnRefused): void {
    const remove = () => {
      if (this.cardReminderStore.exists(reminder.id)) this.cardReminderStore.remove(reminder)
      done?.()
    }
    void this.card_remindersService.delete_reminder(card.id, reminder.id).delete().then(remove, failed)
  }

  toggleSubscribed(card: Card, done?: () => void, failed?: OnRefused): void {
    const { cardSubscriptionStore } = this
    const isSubscribed = cardSubscriptionStore.isSubscribed(card)
    const request = isSubscribed
      ? this.cardsService.unsubscribe(card.id).delete()
      : this.cardsService.subscribe(card.id).post()
    void request.then(() => {
      if (isSubscribed) cardSubscriptionStore.unsubscribe(card)
      else cardSubscriptionStore.subscribe(card)
      this.loadReminders(card)
      done?.()
    }, failed)
  }

  /** Opens a tracking page for the card, as if it came from the form. */
  createRequest(
    card: Card,
    form: Pick<RequestForm, 'id'>,
    email: string | null,
    done?: (request: CardRequest) => void,
    failed?: OnRefused,
  ): void {
    const values = { card_id: card.id, request_form_id: form.id, email }
    void this.cardsService.create_card_request
      .prepare(values)
      .post<CardRequest>()
      .then(({ data }) => {
        if (this.cardStore.exists(card.id)) this.cardStore.update(card, { from_request: data })
        done?.(data)
      }, failed)
  }

  deleteRequest(card: Card, done?: () => void, failed?: OnRefused): void {
    const remove = () => {
      if (this.cardStore.exists(card.id)) this.cardStore.update(card, { from_request: null })
      done?.()
    }
    void this.cardsService.delete_card_request(card.id).delete().then(remove, failed)
  }

  /** Whether a card meets a filter. When that cannot be told, `done` gets false, unless there is a `failed`. */
  matches(
    card: Card,
    filter: string,
    withArchived?: boolean,
    done?: (matches: boolean) => void,
    failed?: OnFailure,
  ): void {
    const values = { card_id: card.id, filter, with_archived: withArchived ?? false }
    this.cardsService.matches.prepare(values).get<boolean>(done, failed ?? (() => done?.(false)))
  }

  /** Takes up the comments that wait from before a restart. Done at start. */
  override sendWaiting(): void {
    super.sendWaiting()
    this.offlineSync.register('cardComment', (comment, waiting, success, error) => {
      const { id, madeAt, inDoubt } = waiting!
      void this.sendLateComment(comment, inDoubt ? madeAt / 1000 : null).then((posted) => {
        this.removeItem({ id })
        this.addComment(posted)
        success()
      }, error)
    })
    appEvents.on('offlineSyncNeeded', () => {
      // Whoever has just posted one shows it first.
      queueMicrotask(() => {
        for (const { id, kind, data } of this.offlineSync.queue) {
          if (kind !== 'cardComment' || this.activityStore.exists(id)) continue
          this.showWaitingComment(id, data as NewComment)
        }
      })
    })
  }

  private async sendLateComment(comment: NewComment, triedSince: number | null): Promise<CardComment> {
    const arrived = triedSince && (await this.findPosted(comment, triedSince))
    return arrived || (await quietly<CardComment>(this.requestComment(comment).post)).data
  }

  /** An earlier try may have arrived though its answer got lost. */
  private async findPosted(
    { card_id, message }: NewComment,
    since: number,
  ): Promise<CardComment | undefined> {
    const { data } = await quietly<StreamItem[]>(this.card_streamService.list_stream(card_id).get)
    return data.findLast(
      (item): item is CardComment =>
        item.stream_type === 'comment' &&
        item.message === message &&
        !this.postedIds.has(item.id) &&
        item.user.id === this.currentUser.id &&
        Number(item.date) > since - clockError,
    )
  }

  private requestComment({ card_id, message, show_in_request }: NewComment) {
    return this.card_streamService.post_comment.prepare({ card_id, message, show_in_request })
  }

  /** A reload of the stream may have brought the comment already, counted. */
  private addComment(comment: CardComment): void {
    this.postedIds.add(comment.id)
    const isNew = !this.activityStore.exists(comment.id)
    this.activityStore.upsert(comment)
    if (isNew) this.touchCard({ id: comment.card_id }, 1)
  }

  private showWaitingComment(syncId: string, comment: NewComment): CardComment {
    const waiting: CardComment = {
      ...comment,
      id: syncId,
      date: nowInSeconds(),
      user: this.currentUser.embed() as UserRef,
      is_pinned: false,
      stream_type: 'comment',
      offline: true,
    }
    this.activityStore.upsert(waiting)
    return waiting
  }

  private removeItem({ id }: { id: Id }): void {
    if (this.activityStore.exists(id)) this.activityStore.removeById(id)
  }

  /** Something has happened to the card, perhaps with its number of comments. */
  private touchCard({ id }: { id: Id }, comments = 0): void {
    const card = this.cardStore.tryGet(id)
    if (!card) return
    this.cardStore.update(card, { nb_comments: card.nb_comments + comments, updated_at: nowInSeconds() })
  }

  private alert(text: string): OnFailure {
    return () => void this.swalService.error(text)
  }
}
