import { writeRecord, type OnRefused, type RecordWrite } from '@/app/common/records/writeRecord'
import { Injectable } from '@/app/registry'
import type { ApiResponse, Send } from '@/services/apiTypes'
import type { Card, Project } from '@/services/records'
import { isValidMirror } from '../store/links'
import { hasSameStanding, rememberStanding, standAs } from './cardStanding'

export type OnCard = (card: Card) => void
export type { OnRefused }

/** What `update` may change. */
export type CardChanges = Partial<Pick<Card, 'title' | 'image_cover_url'>> & { bgcolor?: string | null }

/** The answer takes the card's place, unless the write saves it in another way. */
type CardWrite<Answer> = Omit<RecordWrite<Card, Answer>, 'save'> & Partial<RecordWrite<Card, Answer>>

/** Sends a request whose failure the user hears of in another way, or not at all. */
export const quietly = <Answer>(send: Send): Promise<ApiResponse<Answer>> =>
  new Promise((resolve, reject) => {
    send<Answer>((_, response) => resolve(response), reject)
  })

/** Seconds by which the clocks of this device and the server may differ. */
export const clockError = 600

export const nowInSeconds = (): number => Math.floor(Date.now() / 1000)

/**
 * Writes cards. What a write has shown already is taken back when the server refuses it; the user is told why, and then
 * the caller. Nothing is sent for a card that nobody has saved yet.
 */
export class CardWrites extends Injectable('cardGroupStore', 'cardsService', 'cardStore', 'projectStore') {
  update(card: Card, changes: CardChanges, done?: OnCard, failed?: OnRefused): void {
    this.write<Card>(card, {
      send: ({ id }) => this.cardsService.update.prepare({ card_id: id, ...changes }).put(),
      save: (answer, held) => {
        this.merge(answer)
        const project = changes.title === undefined ? null : this.projectOfBoard(held)
        if (project && project.title !== held.title) this.projectStore.update(project, { title: held.title })
      },
      done,
      failed,
    })
  }

  setBoardBgColor(card: Card, color?: string | null, done?: OnCard, failed?: OnRefused): void {
    this.update(card, { bgcolor: color ?? null }, done, failed)
  }

  removeImageCover(card: Card, done?: OnCard, failed?: OnRefused): void {
    this.update(card, { image_cover_url: null }, done, failed)
  }

  removeBoard(card: Card, done?: OnCard, failed?: OnRefused): void {
    this.write<Card>(card, { send: ({ id }) => this.cardsService.remove_board(id).delete(), done, failed })
  }

  togglePin(card: Card, done?: OnCard, failed?: OnRefused): void {
    this.write<unknown>(card, {
      send: ({ id, is_pinned }) =>
        is_pinned ? this.cardsService.unpin(id).delete() : this.cardsService.pin(id).post(),
      save: (_, held) => this.cardStore.update(held, { is_pinned: !held.is_pinned }),
      done,
      failed,
    })
  }

  /** A workspace is archived with its main card. */
  archive(card: Card, done?: OnCard, failed?: OnRefused): void {
    if (card.is_archived) return done?.(card)
    this.write<Card>(card, {
      change: (held) => this.setArchived(held, true),
      send: ({ id }) => this.cardsService.archive(id).post(),
      done,
      failed,
    })
  }

  restore(card: Card, done?: OnCard, failed?: OnRefused): void {
    this.write<Card>(card, {
      change: (held) => this.setArchived(held, false),
      send: ({ id }) => this.cardsService.restore(id).delete(),
      done,
      failed,
    })
  }

  /** The cards below go with it. */
  delete(card: Card, done?: () => void, failed?: OnRefused): void {
    if (card._temp) return failed?.()
    const remove = () => {
      const { cardStore } = this
      const below = cardStore.scopedByParent(card, undefined, true).query().toArray()
      const gone = [...below, card].filter(({ id }) => cardStore.exists(id))
      // Archived first: nobody may count them any more.
      cardStore.transaction(() => cardStore.removeMany(cardStore.updateMany(gone, { is_archived: true })))
      done?.()
    }
    void this.cardsService.delete(card.id).delete().then(remove, failed)
  }

  protected write<Answer = Card>(card: Card, write: CardWrite<Answer>): void {
    const save = (answer: Answer) => void this.merge(answer as Card)
    const failed: OnRefused = (failure) => {
      // The write may have arrived though its answer got lost.
      if (failure && write.change) this.reload(card)
      write.failed?.(failure)
    }
    writeRecord(this.cardStore, card, { save, ...write, failed })
  }

  protected reload(card: Card): void {
    const send = ({ id }: Card) => quietly<Card>(this.cardsService.get_card(id).get)
    this.write<Card>(card, { send })
  }

  /**
   * Puts the server's answer in the place of the card. Its place among others counts only after a move: else it is
   * older or newer than what is known here of the moves of other cards.
   */
  protected merge({ project: _, ...answer }: Card, isMove = false): Card {
    const { cardStore } = this
    const card = cardStore.get(answer.id)
    const isSettled = !isMove && hasSameStanding(card, answer)
    const { groups, position } = isSettled ? card : answer
    return cardStore.transaction(() => {
      if (!isSettled) standAs(cardStore, card, answer)
      const merged = cardStore.update({ ...answer, groups, position })
      // The write went to the card that a mirror shows.
      const shown = isValidMirror(merged) && cardStore.tryGet(merged.link?.id ?? merged.link_id)
      if (shown) void cardStore.loader().get.load(shown.id)
      return merged
    })
  }

  /** Changes the groups, places or archive of a card. The answer takes that back. */
  protected changeStanding(card: Card, change: () => void): () => void {
    const undo = rememberStanding(this.cardStore, card)
    this.cardStore.transaction(change)
    return undo
  }

  /** A card that the server has made just now: its parent and groups don't count it yet. */
  protected insertCreated({ project: _, ...answer }: Card): Card {
    const { cardStore } = this
    const held = cardStore.tryGet(answer.id)
    if (held) return held
    return cardStore.transaction(() => {
      const created = cardStore.insert(answer, true)
      cardStore.reorderGroupsAfterCreation(created)
      return created
    })
  }

  private setArchived(card: Card, isArchived: boolean): () => void {
    const { cardStore, projectStore } = this
    const undo = this.changeStanding(card, () =>
      isArchived ? cardStore.archive(card) : cardStore.restore(card),
    )
    const project = this.projectOfBoard(card)
    const before = project?.is_archived
    if (project) projectStore.update(project, { is_archived: isArchived })
    return () => {
      undo()
      if (project) projectStore.update(project, { is_archived: before })
    }
  }

  /** The workspace whose main card this is. */
  private projectOfBoard(card: Card): Project | null {
    return card.parent_id === null ? this.projectStore.tryGet(card.project_id) : null
  }
}
