import { nextTick } from 'vue'
import { announce } from '@/app/common/announce'
import { alerting, mayBeDone, quietly, type OnRefused } from '@/app/common/records/write'
import { writeRecord, type RecordWrite } from '@/app/common/records/writeRecord'
import { withColon } from '@/app/common/text/withColon'
import { _ } from '@/app/common/translation'
import { removeDeleted } from '@/app/main/push/cardEvents'
import { Injectable } from '@/app/registry'
import { ApiFailure } from '@/services/apiTypes'
import type { Card, Id } from '@/services/records'
import { isPassing } from '@/store'
import { delay } from '@/store/delay'
import { session } from '@/store/session'
import { isValidMirror, targetIdOf } from '../store/links'
import { hasSameStanding, rememberStanding, standAs } from './cardStanding'

declare module '@/app/registry' {
  interface Services {
    cardWriter: CardWriter
  }
}

export type OnCard = (card: Card) => void

/** The answer takes the card's place, unless the write saves it in another way. */
type CardWrite<Answer> = Omit<RecordWrite<Card, Answer>, 'save'> &
  Partial<RecordWrite<Card, Answer>> & {
    /** What screen readers say of the card once it has worked. */
    told?: (card: Card) => string | undefined
  }

export const tellOf = ({ title }: Card, what: string): void => announce(`${withColon(title)} ${what}`)

export const nowInSeconds = (): number => Math.floor(Date.now() / 1000)

/** What the parts of `cardActions` share: the write of a locked card, and how answers get into the store. */
export class CardWriter extends Injectable('cardGroupStore', 'cardsService', 'cardStore') {
  /** What was changed from here, not by a colleague, until the page has followed. */
  readonly ownChanges = new Set<Card>()

  write<Answer = Card>(card: Card, { change, failed, told, done, ...steps }: CardWrite<Answer>): void {
    const { save = (answer: Answer) => void this.merge(answer as Card) } = steps
    const telling = (tell: OnRefused) =>
      this.explaining(card, (failure) => {
        // What shows before it is written was never typed.
        if (change && failure) failure.isTextless = true
        if (!change && mayBeDone(failure)) this.reload(card)
        tell(failure)
      })
    writeRecord(this.cardStore, card, {
      alert: telling(alerting()),
      ...steps,
      save: (answer, held) => this.changeHere(held, () => save(answer, held)),
      done(held, answer) {
        const news = told?.(held)
        if (news) tellOf(held, news)
        done?.(held, answer)
      },
      failed: failed && telling(failed),
      change:
        change &&
        ((held) => {
          const undo = this.changeHere(held, () => change(held))
          return () => {
            undo()
            // The write may have arrived though its answer got lost.
            this.reload(held)
          }
        }),
    })
  }

  private changeHere<Result>(card: Card, change: () => Result): Result {
    this.ownChanges.add(card)
    const result = change()
    void nextTick(() => this.ownChanges.delete(card))
    return result
  }

  /** A colleague may have deleted the card a moment ago. Or else something that was asked of it isn't there. */
  explaining({ id }: { id: Id }, tell: OnRefused): OnRefused {
    return (failure) => {
      if (failure?.status !== 404) return tell(failure)
      const gone = new ApiFailure(410, { error: _('This card has been deleted') })
      void this.find({ id }).then(
        (found) => {
          tell(found ? failure : gone)
          const held = this.cardStore.tryGet(id)
          if (!found && held) removeDeleted(held, true)
        },
        () => tell(failure),
      )
    }
  }

  /** Brings a card up to date before something of it is replaced. */
  async refresh(card: Card): Promise<void> {
    // Changes that are on their way would be taken back.
    await new Promise<void>((resolve) => this.cardStore.unlocked(card, () => resolve()))
    await this.cardStore.loader().get.load(card.id)
  }

  /** Nobody tells this device of its own writes. A failure is tried again for a while: after it, `connectivity` knows. */
  reload(card: Card, pause = 2000): void {
    const again = () => this.reload(card, 2 * pause)
    writeRecord<Card, Card>(this.cardStore, card, {
      isRead: true,
      send: ({ id }) => this.cardsService.get_card(id).get,
      save: (answer) => void this.merge(answer),
      failed: (failure) => {
        if (failure?.status === 404 && this.cardStore.exists(card.id)) removeDeleted(card, true)
        else if (failure && isPassing(failure) && pause < 60_000)
          void session.during(delay(pause)).then(again)
      },
    })
  }

  /** The card as the server has it now, aside from the store; null when it is gone. */
  find({ id }: { id: Id }): Promise<Card | null> {
    return quietly<Card>(this.cardsService.get_card(id).get).catch((failure: ApiFailure) => {
      if (failure.status === 404) return null
      throw failure
    })
  }

  /** Whether a card is only elsewhere: its workspace hears the same of one that was deleted and of one that has left it. */
  hasMoved(card: Card): Promise<boolean> {
    // One that the user may not see there is refused, not missing.
    return this.find(card).then(Boolean, ({ status }: ApiFailure) => status === 403)
  }

  /** For a write whose answer got lost: the card, if the server has it as it was to become. */
  async lookUp(card: Card, isWritten: (found: Card) => boolean): Promise<Card | undefined> {
    const found = await this.find(card)
    return found && isWritten(found) ? found : undefined
  }

  /**
   * Puts the server's answer in the place of the card. Its place among others counts only after a move: else it is
   * older or newer than what is known here of the moves of other cards.
   */
  merge({ project: _, ...answer }: Card, isMove = false): Card {
    const { cardStore } = this
    const card = cardStore.get(answer.id)
    const isSettled = !isMove && hasSameStanding(card, answer)
    const { groups, position } = isSettled ? card : answer
    return cardStore.transaction(() => {
      if (!isSettled) standAs(cardStore, card, answer)
      const merged = cardStore.update({ ...answer, groups, position })
      // The write went to the card that a mirror shows.
      const shown = isValidMirror(merged) && cardStore.tryGet(targetIdOf(merged))
      if (shown) void cardStore.loader().get.load(shown.id)
      return merged
    })
  }

  /** Changes the groups, places or archive of a card. The answer takes that back. */
  changeStanding(card: Card, change: () => void): () => void {
    const undo = rememberStanding(this.cardStore, card)
    this.cardStore.transaction(change)
    return undo
  }

  /** A card that the server has made just now: its parent and groups don't count it yet. */
  insertCreated({ project: _, ...answer }: Card): Card {
    const { cardStore } = this
    const held = cardStore.tryGet(answer.id)
    if (held) return held
    return cardStore.transaction(() => {
      const created = cardStore.insert(answer, true)
      cardStore.reorderGroupsAfterCreation(created)
      return created
    })
  }

  /** Cards that come with another one count in groups, which nobody has told yet. */
  loadBelow(card: Card): void {
    void this.cardStore.loader().loadDescendantsOf(card)
    void this.cardGroupStore.loader().loadAllAvailableForCard(card)
  }

  /** Something has happened to the card, perhaps with its number of comments. */
  touch({ id }: { id: Id }, comments = 0): void {
    const card = this.cardStore.tryGet(id)
    if (!card) return
    this.cardStore.update(card, { nb_comments: card.nb_comments + comments, updated_at: nowInSeconds() })
  }
}
