import { announce } from '@/app/common/announce'
import { sendOnce, type Creation } from '@/app/common/records/sendOnce'
import { alerting, write, type OnRefused } from '@/app/common/records/write'
import { enumerate } from '@/app/common/text/enumerate'
import { _ } from '@/app/common/translation'
import { newWorkspace } from '@/app/project/newWorkspace'
import { Injectable } from '@/app/registry'
import type { ApiFailure } from '@/services/apiTypes'
import type { Card, CardGroup, FieldValue, Id } from '@/services/records'
import { Matchers, type StoreLock } from '@/store'
import type { OnCard } from './cardWriter'
import { newCard, standsIn } from './newCard'
import { titlesOf, type FieldValues, type NewCards } from './unsavedCards'

export type { FieldValues }
export type GroupList = CardGroup | null | undefined | readonly (CardGroup | null | undefined)[]
export type OnCards = (cards: Card[]) => void
/** Gets back the lines that became no cards, in place of the alert. The device keeps a copy until `letGo`. */
export type OnRefusedText = (text: string, failure?: ApiFailure, letGo?: () => void) => void

/** Votes stay behind, as nobody has voted for the copy yet. */
const countCopied = (values: FieldValue[] = []) => values.filter(({ type }) => type !== 'likes').length

export const groupsIn = (groups: GroupList): CardGroup[] => [groups].flat().filter((group) => !!group)

/** Creates cards. Typed ones show at once; without a connection they wait for it, if need be until after a restart. */
export class CardCreation extends Injectable(
  'cardsService',
  'cardStore',
  'cardSubscriptionStore',
  'cardWriter',
  'offlineSync',
  'projectStore',
  'unsavedCards',
) {
  /** One card for each line of the text. `done` hears of the saved cards, unless they had to wait. */
  createMany(parent: Card, text: string, done: OnCards, failed?: OnRefusedText): [Card, StoreLock][]
  createMany(
    parent: Card,
    text: string,
    groups?: GroupList,
    values?: FieldValues | null,
    done?: OnCards,
    failed?: OnRefusedText,
    model_id?: Id,
  ): [Card, StoreLock][]
  createMany(
    parent: Card,
    text: string,
    groups?: GroupList | OnCards,
    values?: FieldValues | OnRefusedText | null,
    done?: OnCards,
    failed?: OnRefusedText,
    model_id?: Id,
  ): [Card, StoreLock][] {
    if (typeof groups === 'function')
      return this.createMany(parent, text, null, null, groups, values as OnRefusedText)
    const typed = { text, values: (values as FieldValues | null) ?? undefined, model_id, groups }
    const cards = this.start(parent, typed, { done, failed })
    return cards.map((card) => [card, this.unsavedCards.locks.get(card)!])
  }

  /** Answers the card as it shows until it is saved; nothing if it cannot be created. */
  create(
    parent: Card,
    title: string,
    groups?: GroupList,
    done?: OnCard,
    failed?: OnRefusedText,
  ): Card | undefined {
    const typed = { text: title, isSingle: true, groups }
    return this.start(parent, typed, { done: ([card]) => done?.(card), failed })[0]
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
    const link_has_own_attributes = hasOwnFields ?? false
    const group_id = groupsIn(groups).map(({ id }) => id)
    const request = this.cardsService.create_child.prepare({
      card_id: parent.id,
      link_to: targetId,
      link_has_own_attributes,
      group_id,
      attributes: values ?? undefined,
    })
    const save = (answer: Card) => {
      const link = this.cardWriter.insertCreated(answer)
      this.cardSubscriptionStore.subscribe(link)
      announce(_('New card: {text}', { text: link.title }))
      return link
    }
    const made = newCard(`${targetId} in ${parent.id}`, parent.project_id, {
      parent_id: parent.id,
      link_id: targetId,
      link_has_own_attributes,
      groups: standsIn(group_id),
    })
    void write({ about: parent, send: sendOnce(request.post, made), save, done, failed })
  }

  /** Copies a card in its place, with all below it; the main card of a workspace with the whole workspace. */
  duplicate(card: Card, done?: OnCard, failed?: OnRefused): void {
    const save = (answer: Card) => {
      const copy = this.cardWriter.insertCreated(answer)
      if (copy.parent_id === null) void this.projectStore.loader().get(copy.project_id)
      if (copy.nb_children) this.cardWriter.loadBelow(copy)
      announce(_('New card: {text}', { text: copy.title }))
      return copy
    }
    const { id, parent_id, project_id, title, model_id, attributes } = card
    // A card that was typed meanwhile may have the same title.
    const values = {
      ...{ parent_id, model_id, title: Matchers.contains(title) },
      attributes: (held?: FieldValue[]) => countCopied(held) === countCopied(attributes),
    }
    const made = parent_id === null ? this.newBoard(card) : newCard(`from ${id}`, project_id, values)
    void write({ about: card, send: sendOnce(this.cardsService.copy(id).post, made), save, done, failed })
  }

  /** The main card of a workspace is copied with it. */
  private newBoard({ id, project_id, title }: Card): Creation<Card> {
    const { owner } = this.projectStore.get(project_id)
    const made = newWorkspace({ org_id: owner.type === 'org' ? owner.id : null, title, source: id })
    const find: Creation<Card>['find'] = async (isNew, since) =>
      (await made.find(isNew, since))?.top_level_card
    return { ...made, find, idOf: (card) => card.project_id }
  }

  private start(
    parent: Card,
    { groups, ...typed }: Pick<NewCards, 'text' | 'isSingle' | 'values' | 'model_id'> & { groups: GroupList },
    { done, failed }: { done?: OnCards; failed?: OnRefusedText },
  ): Card[] {
    const { unsavedCards } = this
    const { text } = typed
    if (parent._temp) {
      failed?.(text)
      return []
    }
    const { id: parent_id, project_id } = parent
    const data = { ...typed, project_id, parent_id, group_ids: groupsIn(groups).map(({ id }) => id) }
    const cards = unsavedCards.make(parent, data, groupsIn(groups))
    if (!cards.length) return cards

    const titles = titlesOf(data)
    const twins = this.cardStore
      .query({ parent_id })
      .toArray()
      .flatMap(({ id, title, _temp }) => (!_temp && titles.includes(title) ? id : []))
    const label = typed.isSingle ? _('New card: {text}', { text }) : _('New card(s): {text}', { text })
    this.offlineSync.try(
      { kind: 'newCards', label, data, target: parent_id, twins },
      {
        done(answers) {
          const saved = unsavedCards.replace(data, cards, answers)
          if (saved.length < titles.length) failed?.(titles.slice(saved.length).join('\n'))
          const text = enumerate(saved.map(({ title }) => title))
          if (text) announce(_('New card: {text}', { text }))
          done?.(saved)
        },
        refused(failure, letGo) {
          unsavedCards.replace(data, cards, [])
          if (failed) return failed(text, failure, letGo)
          letGo()
          alerting()(failure)
        },
        waits: (syncId) => unsavedCards.markWaiting(syncId, cards),
      },
    )
    return cards
  }
}
