import { quietly } from '@/app/common/records/write'
import type { WaitingWrite } from '@/app/main/offline/waitingWrites'
import type { WriteKind } from '@/app/main/offline/writeKind'
import { Injectable, services } from '@/app/registry'
import type { ApiFailure } from '@/services/apiTypes'
import type { Card, FieldValue, Id, UserRef } from '@/services/records'
import { session, type StoreLock } from '@/store'
import { listOwnSince } from './newCard'

declare module '@/app/registry' {
  interface Services {
    unsavedCards: UnsavedCards
  }
}
declare module '@/app/main/offline/writeKind' {
  interface OfflineWrites {
    newCards: { data: NewCards; record: Card }
  }
}

/** By field id, in the form that the server takes. */
export type FieldValues = Record<string, unknown>

/** Cards to create. Plain data, since it may have to wait for the connection, and for the next start. */
export interface NewCards {
  project_id: number
  parent_id: Id
  /** Each line is the title of a card, unless it is a single one. */
  text: string
  isSingle?: boolean
  group_ids: Id[]
  values?: FieldValues
  /** Their type, where it can't be left to the server. */
  model_id?: Id
  /** Which of them were deleted while they waited, by their places. */
  deleted?: number[]
}

export const titlesOf = ({ text, isSingle }: NewCards): string[] =>
  (isSingle ? [text] : text.split(/[\r\n]+/)).map((title) => title.trim()).filter(Boolean)

const areDeleted = (data: NewCards): boolean => data.deleted?.length === titlesOf(data).length

/** One card for each title that there is one for. */
function withTitles(titles: string[], candidates: readonly Card[]): Card[] {
  const left = [...candidates]
  return titles.flatMap((title) => {
    const index = left.findIndex((card) => card.title === title)
    return index < 0 ? [] : left.splice(index, 1)
  })
}

/**
 * Which of the typed cards each saved one is. Some may be missing, if somebody has renamed or deleted them since. Of equal
 * ones, those that are wanted count as saved first.
 */
function placesOf(saved: readonly Card[], data: NewCards): number[] {
  const titles = titlesOf(data)
  const places = [...titles.keys()]
  if (saved.length === titles.length) return places
  const isDeleted = (place: number) => Number(!!data.deleted?.includes(place))
  places.sort((a, b) => isDeleted(a) - isDeleted(b))
  return saved.map(({ title }) => {
    const index = places.findIndex((place) => titles[place] === title)
    return index < 0 ? index : places.splice(index, 1)[0]
  })
}

/** Cards between being typed and being saved. They show at once, and are locked until the server has answered. */
export class UnsavedCards
  extends Injectable(
    'cardGroupStore',
    'cardModelStore',
    'cardsService',
    'cardStore',
    'cardSubscriptionStore',
    'cardWriter',
    'offlineSync',
    'projectMemberStore',
  )
  implements WriteKind<NewCards, Card>
{
  readonly makes = 'card'
  /** The cards of each creation that waits, by its sync id. */
  private readonly waiting = new Map<string, Card[]>()
  readonly locks = new Map<Card, StoreLock>()

  /** Waiting cards show whenever their board is here, also after a restart or when the workspace opens again. */
  followQueue(): void {
    this.offlineSync.register('newCards', this, this.cardStore, this.cardGroupStore)
    session.onEnd(() => {
      this.waiting.clear()
      this.locks.clear()
    })
  }

  make(parent: Card, creation: NewCards, groups = this.groupsOf(creation)): Card[] {
    const { cardStore } = this
    const values = this.shownValues(creation.values)
    return cardStore.transaction(() =>
      titlesOf(creation).map((title) => {
        const card = cardStore.createTemporaryCard(parent, title, groups)
        const { model_id = card.model_id } = creation
        cardStore.update(card, { attributes: [...card.attributes, ...values], model_id })
        this.locks.set(card, cardStore.lock(card))
        return card
      }),
    )
  }

  markWaiting(syncId: string, cards: Card[]): void {
    const { cardStore } = this
    this.waiting.set(syncId, cards)
    cardStore.transaction(() => {
      for (const card of cards) {
        // The workspace may have been closed while the answer was awaited.
        if (cardStore.exists(card.id)) cardStore.update(card, { offline: syncId })
        else card.offline = syncId
      }
    })
  }

  /** The saved cards take the places of those that stood for them, in the same order; the others go. */
  replace({ parent_id }: NewCards, cards: Card[], answers: Card[]): Card[] {
    const { cardStore } = this
    const saved = cardStore.transaction(() => {
      cardStore.removeMany(cards.slice(answers.length).filter(({ id }) => cardStore.exists(id)))
      return answers.map(({ project: _, ...answer }, index) => {
        this.cardSubscriptionStore.subscribe(answer)
        const card = cards.at(index)
        if (card && cardStore.exists(card.id)) return cardStore.confirmTemporaryCard(card, answer)
        // The workspace may have been closed meanwhile.
        return cardStore.exists(parent_id) ? this.cardWriter.insertCreated(answer) : answer
      })
    })
    cards.forEach((card, index) => this.release(card, saved.at(index)))
    return saved
  }

  async send(data: NewCards): Promise<Card[]> {
    if (areDeleted(data)) return []
    const { parent_id, text, isSingle, group_ids, values, model_id } = data
    const many = isSingle ? {} : { force_array: true, attributes: values }
    const request = this.cardsService.create_child.prepare({
      card_id: parent_id,
      title: text,
      group_id: group_ids,
      model_id,
      ...many,
    })
    const made = quietly<Card | Card[]>(request.post).catch((failure: ApiFailure) => {
      if (failure.status !== 404 || !group_ids.length) throw failure
      // Its column may have been deleted while it waited.
      return this.send({ ...data, group_ids: [] })
    })
    return [await made].flat()
  }

  async findSent({ data, madeAt }: WaitingWrite<NewCards>, isNew: (card: Card) => boolean) {
    const recent = await listOwnSince(data.project_id, madeAt)
    const candidates = recent.filter((card) => card.parent_id === data.parent_id && isNew(card))
    candidates.sort((a, b) => a.ref - b.ref)
    const titles = titlesOf(data)
    // Of equal cards, each write takes the first that is left.
    const found = withTitles(titles, candidates)
    // One request makes all its cards or none; a colleague may have renamed one since.
    const left = titles.length - (data.deleted?.length ?? 0)
    if (found.length <= left / 2) return undefined
    // It may count them already, if it has been read meanwhile.
    const parent = this.cardStore.tryGet(data.parent_id)
    if (parent) this.cardWriter.reload(parent)
    return found
  }

  /** The server may have it already: then it is deleted there, too. Answers false for one that doesn't wait. */
  delete(card: Card): boolean {
    const { queue } = this.offlineSync
    const write = queue.find(({ id }) => id === card.offline) as WaitingWrite<NewCards> | undefined
    const cards = write && this.waiting.get(write.id)
    if (!cards) return false
    const place = cards.findIndex(({ id }) => id === card.id)
    this.offlineSync.amend(write, { deleted: [...(write.data.deleted ?? []), place] })
    if (areDeleted(write.data)) this.offlineSync.discard([write])
    return true
  }

  show({ id, data }: WaitingWrite<NewCards>): void {
    const { cardStore } = this
    const parent = cardStore.tryGet(data.parent_id)
    if (!parent) return
    const cards = this.waiting.get(id)
    const groups = this.groupsOf(data)
    const isDeleted = (place: number) => !!data.deleted?.includes(place)
    // At a start, the groups may come after the board.
    if (cards?.every((card) => card.groups.length >= groups.length)) {
      const missing = cards.filter((card, place) => !cardStore.exists(card.id) && !isDeleted(place))
      if (missing.length) cardStore.insertMany(missing)
      return
    }
    // Nobody hears of new ones before they are known here: that would show them again.
    cardStore.transaction(() => {
      if (cards) this.replace(data, cards, [])
      const made = this.make(parent, data, groups)
      this.markWaiting(id, made)
      cardStore.removeMany(made.filter((_, place) => isDeleted(place)))
    })
  }

  confirm({ id, data }: WaitingWrite<NewCards>, answers: Card[]): void {
    const cards = this.waiting.get(id) ?? []
    this.waiting.delete(id)
    const places = placesOf(answers, data)
    const missing = cards.filter((_, place) => !places.includes(place))
    const saved = this.replace(data, [...places.map((place) => cards[place]), ...missing], answers)
    const { boardContext, cardActions } = services
    saved.forEach((card, index) => {
      if (data.deleted?.includes(places[index])) cardActions.delete(card)
      else boardContext.refreshFilterAfterCardChange(card)
    })
  }

  /** They stay as they are, for another try. Whoever waits for them must not wait for ever. */
  refuse(write: WaitingWrite<NewCards>): void {
    this.show(write)
    for (const card of this.waiting.get(write.id) ?? []) this.release(card)
  }

  private groupsOf({ group_ids }: NewCards) {
    return group_ids.flatMap((id) => this.cardGroupStore.tryGet(id) ?? [])
  }

  /** Boards that are grouped by a field look for its value. */
  private shownValues(values: FieldValues = {}): FieldValue[] {
    return Object.entries(values).flatMap(([key, sent]) => {
      const field = this.cardModelStore.getAttribute(Number(key))
      if (!field) return []
      const { id, name, type } = field
      // Members are sent by their ids, and shown by their faces.
      const value = type === 'members' ? [sent].flat().map((user) => this.userOf(user as Id)) : sent
      return { id, name, type, value }
    })
  }

  private userOf(id: Id): Partial<UserRef> {
    return this.projectMemberStore.getByUserId(id)?.user ?? { id: id as number }
  }

  private release(card: Card, saved?: Card): void {
    this.locks.get(card)?.success(saved)
    this.locks.delete(card)
  }
}
