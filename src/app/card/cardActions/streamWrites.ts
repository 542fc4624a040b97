import dayjs from '@/app/common/dates/dayjs'
import { listSince } from '@/app/common/records/listSince'
import { sendAgain, sendOnce, sendRemoval, type Creation } from '@/app/common/records/sendOnce'
import { quietly, write, type OnRefused } from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { Card, CardLog, CardReminder, ProjectLogType, RequestForm, StreamItem } from '@/services/records'
import { isEqual } from '@/store'

type CardRequest = NonNullable<Card['from_request']>

/** A field of a log as it is sent; a new one has no id yet. */
interface LogEntry {
  id?: unknown
  name?: string
  value?: unknown
}

interface Logged {
  log: CardLog
  type: ProjectLogType
}

/** Whether a stored log has the texts and numbers that were sent. */
const hasEntries = ({ attributes }: CardLog, sent: readonly LogEntry[]): boolean =>
  sent.every(({ id, name, value }) => {
    if (typeof value !== 'string' && typeof value !== 'number') return true
    const stored = attributes.find((entry) => (id ? entry.id === id : entry.name === name))
    // A link is stored apart from its label.
    return [stored?.value].flat().join(' ').trim() === String(value).trim()
  })

/** Writes what stands beside a card: logs, reminders, subscriptions and the tracking page of its request. */
export class StreamWrites extends Injectable(
  'activityStore',
  'card_remindersService',
  'card_streamService',
  'cardReminderStore',
  'cardsService',
  'cardStore',
  'cardSubscriptionStore',
  'cardWriter',
  'currentUser',
  'projectLogTypeStore',
  'swalService',
) {
  /**
   * `attributes` are the entries of the log's fields. The log type comes back with the fields that the log has added.
   * Another try with the same `form` first looks whether an earlier one arrived.
   */
  addLog(
    card: Card,
    type: Pick<ProjectLogType, 'id'>,
    attributes: readonly LogEntry[],
    date: string | null,
    done?: (log: CardLog, type: ProjectLogType) => void,
    failed?: OnRefused,
    form: object = attributes,
  ): void {
    const values = { card_id: card.id, type: type.id, attributes, date, return_log_type: true }
    const known = this.activityStore.query({ card_id: card.id })
    const find: Creation<Logged>['find'] = async (isNew, since) => {
      const { get } = this.card_streamService.list_stream(card.id)
      // The same hours may stand there from another day, also where the conversation has not come yet.
      const recent = await listSince<StreamItem>(
        date ? Date.parse(`${date.replace(' ', 'T')}Z`) : since,
        () => get,
        (item) => Number(item.date),
      )
      const log = recent.find(
        (item): item is CardLog =>
          item.stream_type === 'log' &&
          item.type_id === type.id &&
          item.user.id === this.currentUser.id &&
          isNew(item) &&
          hasEntries(item, attributes),
      )
      return log && { log, type: await this.projectLogTypeStore.loader().get.load(card.project_id, type.id) }
    }
    void write<Logged>({
      about: card,
      send: sendOnce(this.card_streamService.add_log.prepare(values).post, {
        of: form,
        known,
        find,
        idOf: ({ log }) => log.id,
      }),
      save: (answer) => {
        this.activityStore.upsert(answer.log)
        this.projectLogTypeStore.upsert(answer.type as object)
        this.cardWriter.touch(card)
        return answer
      },
      done: (answer) => done?.(answer.log, answer.type),
      failed,
      alert: () => void this.swalService.error(_('An error occured while saving your log')),
    })
  }

  deleteLog(card: Pick<Card, 'id' | '_temp'>, log: CardLog, done?: () => void, failed?: OnRefused): void {
    const save = () => {
      this.activityStore.removeAll({ id: log.id })
      this.cardWriter.touch(card)
    }
    void write({
      about: card,
      send: sendRemoval(this.card_streamService.delete_log(card.id, log.id).delete),
      save,
      done,
      failed,
    })
  }

  /** `date` is in UTC, "YYYY-MM-DD HH:mm:ss". */
  addReminder(
    card: Card,
    targets: CardReminder['targets'],
    date: string,
    done?: (reminder: CardReminder) => void,
    failed?: OnRefused,
  ): void {
    const values = { card_id: card.id, targets, reminding_date: date }
    const { post } = this.card_remindersService.create_reminder.prepare(values)
    const known = this.cardReminderStore.getForCard(card)
    const find: Creation<CardReminder>['find'] = async (isNew, since) => {
      const listed = await quietly<CardReminder[]>(this.cardsService.list_reminders(card.id).get)
      // "In an hour" is later at every try.
      const earliest = dayjs
        .utc(date)
        .subtract(Date.now() - since)
        .format('YYYY-MM-DD HH:mm:00')
      const isSame = ({ reminding_date: at, targets: held }: CardReminder) =>
        at !== null && at >= earliest && at <= date && isEqual([held].flat(), [targets].flat())
      return listed.find((one) => isNew(one) && isSame(one))
    }
    void write({
      about: card,
      send: sendOnce(post, { makes: 'reminder', of: `${card.id} ${String(targets)}`, known, find }),
      save: (reminder: CardReminder) => this.cardReminderStore.upsert(reminder),
      done,
      failed,
      alert: () => void this.swalService.error(_('An error occured while saving your reminder')),
    })
  }

  deleteReminder(card: Card, reminder: CardReminder, done?: () => void, failed?: OnRefused): void {
    const send = sendRemoval(this.card_remindersService.delete_reminder(card.id, reminder.id).delete)
    const save = () => void this.cardReminderStore.removeAll({ id: reminder.id })
    void write({ about: card, send, save, done, failed })
  }

  toggleSubscribed(card: Card, done?: () => void, failed?: OnRefused): void {
    const { cardSubscriptionStore } = this
    const isSubscribed = cardSubscriptionStore.isSubscribed(card)
    const { subscribe, unsubscribe } = this.cardsService
    const send = sendAgain(isSubscribed ? unsubscribe(card.id).delete : subscribe(card.id).post)
    const save = () => {
      if (isSubscribed) cardSubscriptionStore.unsubscribe(card)
      else cardSubscriptionStore.subscribe(card)
      void this.cardReminderStore.loader().loadForCard(card)
    }
    void write({ about: card, send, save, done, failed })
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
    const save = (request: CardRequest) => {
      if (this.cardStore.exists(card.id)) this.cardStore.update(card, { from_request: request })
      return request
    }
    const find = async () => (await this.cardWriter.find(card))?.from_request ?? undefined
    const { post } = this.cardsService.create_card_request.prepare(values)
    void write({
      about: card,
      send: sendOnce(post, { makes: 'request', of: card.id, known: [], find }),
      save,
      done,
      failed,
    })
  }

  deleteRequest(card: Card, done?: () => void, failed?: OnRefused): void {
    const save = () => {
      if (this.cardStore.exists(card.id)) this.cardStore.update(card, { from_request: null })
    }
    void write({
      about: card,
      send: sendRemoval(this.cardsService.delete_card_request(card.id).delete),
      save,
      done,
      failed,
    })
  }

  /** Whether a card meets a filter. When that cannot be told, `done` gets false, unless there is a `failed`. */
  matches(
    card: Card,
    filter: string,
    withArchived?: boolean,
    done?: (matches: boolean) => void,
    failed?: OnRefused,
  ): void {
    const values = { card_id: card.id, filter, with_archived: withArchived ?? false }
    const send = this.cardsService.matches.prepare(values).get
    void write<boolean>({ about: card, send, done, failed: failed ?? (() => done?.(false)) })
  }
}
