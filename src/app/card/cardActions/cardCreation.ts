import { appEvents } from '@/app/common/appEvents'
import { _ } from '@/app/common/translation'
import { withServices } from '@/app/registry'
import type { ApiFailure } from '@/services/apiTypes'
import type { Card, CardGroup, FieldValue, Id } from '@/services/records'
import { session, type StoreLock } from '@/store'
import { CardWrites, clockError, quietly, type OnCard, type OnRefused } from './cardWrites'

declare module '@/app/main/offline/offlineSync' {
  interface OfflineWrites {
    newCards: NewCards
  }
}

export type GroupList = CardGroup | null | undefined | readonly (CardGroup | null | undefined)[]
export type OnCards = (cards: Card[]) => void
/** Gets back the lines that became no cards. */
export type OnRefusedText = (text: string) => void
/** By field id, in the form that the server takes. */
export type FieldValues = Record<string, unknown>

/** Cards to create. Plain data, since it may have to wait for the connection, and for the next start. */
interface NewCards {
  parent_id: Id
  /** Each line is the title of a card, unless it is a single one. */
  text: string
  isSingle?: boolean
  group_ids: Id[]
  values?: FieldValues
}

export const groupsIn = (groups: GroupList): CardGroup[] => [groups].flat().filter((group) => !!group)

const titlesOf = ({ text, isSingle }: NewCards): string[] =>
  (isSingle ? [text] : text.split(/[\r\n]+/)).map((title) => title.trim()).filter(Boolean)

/**
 * Creates cards. They show at once, locked until the server has saved them. Without a connection they wait for it, if
 * need be until after a restart.
 */
export class CardCreation extends withServices(
  CardWrites,
  'cardModelStore',
  'cardSubscriptionStore',
  'connectivity',
  'currentUser',
  'offlineSync',
) {
  /** The cards of a creation that had to wait, by its id in the offline queue; later the saved ones. */
  protected readonly madeOffline = new Map<string, Card[]>()
  private readonly locks = new Map<Card, StoreLock>()
  private readonly savedIds = new Set<Id>()

  /** One card for each line of the text. `done` hears of the saved cards, unless they had to wait. */
  createMany(parent: Card, text: string, done: OnCards, failed?: OnRefusedText): [Card, StoreLock][]
  createMany(
    parent: Card,
    text: string,
    groups?: GroupList,
    values?: FieldValues | null,
    done?: OnCards,
    failed?: OnRefusedText,
  ): [Card, StoreLock][]
  createMany(
    parent: Card,
    text: string,
    groups?: GroupList | OnCards,
    values?: FieldValues | OnRefusedText | null,
    done?: OnCards,
    failed?: OnRefusedText,
  ): [Card, StoreLock][] {
    if (typeof groups === 'function')
      return this.createMany(parent, text, null, null, groups, values as OnRefusedText)
    const creation: NewCards = {
      parent_id: parent.id,
      text,
      group_ids: groupsIn(groups).map(({ id }) => id),
      values: (values as FieldValues | null) ?? undefined,
    }
    const cards = this.start(parent, creation, groupsIn(groups), done, failed)
    return cards.map((card) => [card, this.locks.get(card)!])
  }

  /** Answers the card as it shows until it is saved; nothing if it cannot be created. */
  create(
    parent: Card,
    title: string,
    groups?: GroupList,
    done?: OnCard,
    failed?: OnRefusedText,
  ): Card | undefined {
    const group_ids = groupsIn(groups).map(({ id }) => id)
    const creation = { parent_id: parent.id, text: title, isSingle: true, group_ids }
    return this.start(parent, creation, groupsIn(groups), ([card]) => done?.(card), failed)[0]
  }

  /** Without fields of its own, the link shows those of the other card. */
  createLink(
    parent: Card,
    targetId: Id,
    hasOwnFields?: boolean,
    groups?: GroupList,
    values?: FieldValues | null,
    done?: OnCard,
    failed?: OnRefused,
  ): void {
    const request = this.cardsService.create_child.prepare({
      card_id: parent.id,
      link_to: targetId,
      link_has_own_attributes: hasOwnFields ?? false,
      group_id: groupsIn(groups).map(({ id }) => id),
      attributes: values ?? undefined,
    })
    void request.post<Card>().then(({ data }) => {
      const link = this.insertCreated(data)
      this.cardSubscriptionStore.subscribe(link)
      done?.(link)
    }, failed)
  }

  /** Copies a card in its place, with all below it; the main card of a workspace with the whole workspace. */
  duplicate(card: Card, done?: OnCard, failed?: OnRefused): void {
    void this.cardsService
      .copy(card.id)
      .post<Card>()
      .then(({ data }) => {
        const copy = this.insertCreated(data)
        if (copy.parent_id === null)
          this.projectStore
            .loader()
            .get(copy.project_id)
            .catch(() => {})
        if (copy.nb_children) this.loadBelow(copy)
        done?.(copy)
      }, failed)
  }

  /** Cards that come with another one count in groups, which nobody has told yet. */
  protected loadBelow(card: Card): void {
    void this.cardStore.loader().loadDescendantsOf(card)
    void this.cardGroupStore.loader().loadAllAvailableForCard(card)
  }

  /** Takes up the cards that wait from before a restart. Done at start. */
  sendWaiting(): void {
    session.onEnd(() => {
      this.madeOffline.clear()
      this.locks.clear()
    })
    this.cardStore.on('changed', () => this.showWaiting())
    // The queue may come back after the cards. Whoever adds to it shows the new cards in the same turn.
    appEvents.on('offlineSyncNeeded', () => queueMicrotask(() => this.showWaiting()))
    this.offlineSync.register('newCards', (creation, waiting, success, error) => {
      const { id, madeAt, inDoubt } = waiting!
      const cards = this.madeOffline.get(id) ?? []
      const confirm = (answers: Card[]) => {
        this.madeOffline.set(id, this.confirm(creation, cards, answers))
        success()
      }
      const refuse = (failure: ApiFailure) => {
        // They stay as they are, for another try. Whoever waits for them must not wait for ever.
        if (failure.status) for (const card of cards) this.release(card)
        error(failure)
      }
      void this.sendLate(creation, inDoubt ? madeAt / 1000 : null).then(confirm, refuse)
    })
  }

  private start(
    parent: Card,
    creation: NewCards,
    groups: CardGroup[],
    done?: OnCards,
    failed?: OnRefusedText,
  ): Card[] {
    if (parent._temp) {
      failed?.(creation.text)
      return []
    }
    const cards = this.show(parent, creation, groups)
    if (!cards.length) return cards
    if (this.connectivity.offline) {
      const { text } = creation
      const label = creation.isSingle ? _('New card: {text}', { text }) : _('New card(s): {text}', { text })
      this.markWaiting(this.offlineSync.push(label, 'newCards', creation), cards)
      return cards
    }
    const confirm = ({ data }: { data: Card | Card[] }) => {
      const saved = this.confirm(creation, cards, [data].flat())
      const missing = titlesOf(creation).slice(saved.length)
      if (missing.length) failed?.(missing.join('\n'))
      done?.(saved)
    }
    const refuse = () => {
      this.giveUp(cards)
      failed?.(creation.text)
    }
    void this.request(creation).post<Card | Card[]>().then(confirm, refuse)
    return cards
  }

  private show(parent: Card, creation: NewCards, groups: CardGroup[]): Card[] {
    const { cardStore } = this
    const values = this.shownValues(creation.values)
    return cardStore.transaction(() =>
      titlesOf(creation).map((title) => {
        const card = cardStore.createTemporaryCard(parent, title, groups)
        if (values.length) cardStore.update(card, { attributes: [...card.attributes, ...values] })
        this.locks.set(card, cardStore.lock(card))
        return card
      }),
    )
  }

  /** Boards that are grouped by a field look for its value. Members are known to the server by more than their id. */
  private shownValues(values: FieldValues = {}): FieldValue[] {
    return Object.entries(values).flatMap(([key, value]) => {
      const field = this.cardModelStore.getAttribute(Number(key))
      if (!field || field.type === 'members') return []
      const { id, name, type } = field
      return { id, name, type, value }
    })
  }

  private markWaiting(syncId: string, cards: Card[]): void {
    this.madeOffline.set(syncId, cards)
    this.cardStore.updateMany(cards, { offline: syncId })
  }

  /** Waiting cards show whenever their board is here, also after a restart or when the workspace opens again. */
  private showWaiting(): void {
    const { cardGroupStore, cardStore } = this
    for (const { id, kind, data } of this.offlineSync.queue) {
      if (kind !== 'newCards') continue
      const creation = data as NewCards
      const parent = cardStore.tryGet(creation.parent_id)
      const known = this.madeOffline.get(id)
      if (!parent || known?.every((card) => cardStore.exists(card.id))) continue
      if (known) cardStore.insertMany(known.filter((card) => !cardStore.exists(card.id)))
      else {
        const groups = creation.group_ids.flatMap((groupId) => cardGroupStore.tryGet(groupId) ?? [])
        // Nobody hears of them before they are known here: that would show them again.
        cardStore.transaction(() => this.markWaiting(id, this.show(parent, creation, groups)))
      }
    }
  }

  private request({ parent_id, text, isSingle, group_ids, values }: NewCards) {
    const many = isSingle ? {} : { force_array: true, attributes: values }
    return this.cardsService.create_child.prepare({
      card_id: parent_id,
      title: text,
      group_id: group_ids,
      ...many,
    })
  }

  private async sendLate(creation: NewCards, triedSince: number | null): Promise<Card[]> {
    const arrived = triedSince && (await this.findArrived(creation, triedSince))
    if (arrived) return arrived
    const { data } = await quietly<Card | Card[]>(this.request(creation).post)
    return [data].flat()
  }

  /** An earlier try may have arrived though its answer got lost: then the cards are there, among the last ones. */
  private async findArrived(creation: NewCards, since: number): Promise<Card[] | null> {
    const titles = titlesOf(creation)
    const newest = { card_id: creation.parent_id, reverse: true, per_page: titles.length + 50 }
    const { data } = await quietly<Card[]>(this.cardsService.list_children.prepare(newest).get)
    const candidates = data.filter(
      ({ id, created_at, created_by }) =>
        created_by?.id === this.currentUser.id && created_at > since - clockError && !this.savedIds.has(id),
    )
    const found = titles.flatMap((title) => {
      const index = candidates.findLastIndex((card) => card.title === title)
      return index < 0 ? [] : candidates.splice(index, 1)
    })
    return found.length === titles.length ? found : null
  }

  /** The saved cards take the places of those that stood for them, in the same order. */
  private confirm({ parent_id }: NewCards, cards: Card[], answers: Card[]): Card[] {
    const { cardStore } = this
    const saved = cardStore.transaction(() =>
      answers.map(({ project: _, ...answer }, index) => {
        this.savedIds.add(answer.id)
        this.cardSubscriptionStore.subscribe(answer)
        const card = cards.at(index)
        if (card && cardStore.exists(card.id)) return cardStore.confirmTemporaryCard(card, answer)
        // The workspace may have been closed meanwhile.
        return cardStore.exists(parent_id) ? this.insertCreated(answer) : answer
      }),
    )
    cards.slice(0, saved.length).forEach((card, index) => this.release(card, saved[index]))
    this.giveUp(cards.slice(saved.length))
    return saved
  }

  private giveUp(cards: Card[]): void {
    const { cardStore } = this
    cardStore.removeMany(cards.filter(({ id }) => cardStore.exists(id)))
    for (const card of cards) this.release(card)
  }

  private release(card: Card, saved?: Card): void {
    this.locks.get(card)?.success(saved)
    this.locks.delete(card)
  }
}
