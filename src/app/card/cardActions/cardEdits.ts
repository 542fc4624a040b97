/*
 * Sends edits of a card to the server and brings the store in line with the outcome. Most methods
 * hand `cardWriter.write` a set of steps: `send` makes the request, `lookUp` checks whether a
 * write with a lost answer arrived, and `save` replaces the default merge of the answer. Archiving
 * and restoring show at once through `change`, which returns its own undo. Deletion calls `write`
 * directly, as its result is a removal, not a merge.
 */
import { appEvents } from '@/app/common/appEvents'
import { sendAgain, sendRemoval } from '@/app/common/records/sendOnce'
import { alerting, holds, mayBeDone, write, type OnRefused } from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { Card, Project } from '@/services/records'
import { tellOf, type OnCard } from './cardWriter'

declare module '@/app/common/appEvents' {
  interface AppEvents {
    /** By this user, and also for each card below. */
    cardDeleted: [card: Card]
  }
}

/** What `update` may change. */
export type CardChanges = Partial<Pick<Card, 'title' | 'image_cover_url'>> & { bgcolor?: string | null }

/** Writes what a card says of itself: its title and looks, its pin, and whether it is there at all. */
export class CardEdits extends Injectable(
  'cardsService',
  'cardStore',
  'cardWriter',
  'projectStore',
  'unsavedCards',
) {
  update(card: Card, changes: CardChanges, done?: OnCard, failed?: OnRefused): void {
    this.cardWriter.write<Card>(card, {
      send: ({ id }) => this.cardsService.update.prepare({ card_id: id, ...changes }).put,
      // The request calls the colour `bgcolor`, but the card that is found has it as
      // `board_bgcolor`, so it is copied over before the comparison.
      lookUp: (held) =>
        this.cardWriter.lookUp(held, (found) => holds({ ...found, bgcolor: found.board_bgcolor }, changes)),
      // Giving a `save` turns off the default merge, so it has to be done here, and before the
      // held title is compared with the project's.
      save: (answer, held) => {
        this.cardWriter.merge(answer)
        const project = changes.title === undefined ? null : this.projectOfBoard(held)
        if (project && project.title !== held.title) this.projectStore.update(project, { title: held.title })
      },
      done: (held, answer) => {
        if (!this.cardStore.exists(held.id)) this.cardStore.showOnLinks(answer)
        done?.(held)
      },
      failed,
    })
  }

  /**
   * Undefined and null both send null; an empty string is sent as it is.
   */
  setBoardBgColor(card: Card, color?: string | null, done?: OnCard, failed?: OnRefused): void {
    this.update(card, { bgcolor: color ?? null }, done, failed)
  }

  removeImageCover(card: Card, done?: OnCard, failed?: OnRefused): void {
    this.update(card, { image_cover_url: null }, done, failed)
  }

  removeBoard(card: Card, done?: OnCard, failed?: OnRefused): void {
    this.cardWriter.write<Card>(card, {
      send: ({ id }) => this.cardsService.remove_board(id).delete,
      lookUp: (held) => this.cardWriter.lookUp(held, ({ board_created }) => !board_created),
      done,
      failed,
    })
  }

  togglePin(card: Card, done?: OnCard, failed?: OnRefused): void {
    this.cardWriter.write<unknown>(card, {
      // The pin is read when the request is made, and `save` flips it only afterwards: a pinned
      // card sends `unpin`, then is stored as false. The answer itself is not used.
      send: ({ id, is_pinned }) =>
        sendAgain(is_pinned ? this.cardsService.unpin(id).delete : this.cardsService.pin(id).post),
      save: (_, held) => this.cardStore.update(held, { is_pinned: !held.is_pinned }),
      done,
      failed,
    })
  }

  /** A workspace is archived with its main card. */
  archive(card: Card, done?: OnCard, failed?: OnRefused): void {
    // Nothing is sent for a card that is archived already, yet the caller still hears that it is
    // done.
    if (card.is_archived) return done?.(card)
    this.cardWriter.write<Card>(card, {
      change: (held) => this.setArchived(held, true),
      send: ({ id }) => this.cardsService.archive(id).post,
      lookUp: (held) => this.cardWriter.lookUp(held, ({ is_archived }) => is_archived),
      told: () => _('This card has been archived'),
      done,
      failed,
    })
  }

  restore(card: Card, done?: OnCard, failed?: OnRefused): void {
    this.cardWriter.write<Card>(card, {
      change: (held) => this.setArchived(held, false),
      send: ({ id }) => this.cardsService.restore(id).delete,
      lookUp: (held) => this.cardWriter.lookUp(held, ({ is_archived }) => !is_archived),
      told: () => _('This card has been restored'),
      done,
      failed,
    })
  }

  /** The cards below go with it. */
  delete(card: Card, done?: () => void, failed?: OnRefused): void {
    // `failed` below is a method with a `this` of its own, so the writer is taken out here.
    const { cardWriter } = this
    const save = () => {
      const { cardStore } = this
      const below = cardStore.scopedByParent(card, undefined, true).query().toArray()
      // The card itself may have left the store by now. The Set below adds it again without
      // doubling it: [a, card] and [a] both announce a, then card.
      const gone = [...below, card].filter(({ id }) => cardStore.exists(id))
      // Archived first: nobody may count them any more.
      cardStore.transaction(() => cardStore.removeMany(cardStore.updateMany(gone, { is_archived: true })))
      // Its workspace may have been left meanwhile.
      for (const each of new Set([...gone, card])) appEvents.emit('cardDeleted', each)
      tellOf(card, _('This card has been deleted'))
    }
    if (card._temp) {
      // One that is being saved for the first time goes as soon as it is.
      const retry = (_: Card, saved?: unknown) =>
        saved ? this.delete(saved as Card, done, failed) : failed?.()
      // If the unsaved card can be dropped here, no request is made. Otherwise `retry` waits for
      // the lock to open: it deletes the saved card, or reports failure if there is none.
      if (!this.unsavedCards.delete(card)) return this.cardStore.unlocked(card, retry)
      save()
      return done?.()
    }
    void write({
      about: card,
      send: sendRemoval(this.cardsService.delete(card.id).delete),
      save,
      done,
      // A caller's `failed` takes the place of the alert, so that caller has to tell the user.
      failed(failure) {
        // It may be gone all the same.
        if (mayBeDone(failure)) cardWriter.reload(card)
        ;(failed ?? alerting())(failure)
      },
    })
  }

  private setArchived(card: Card, isArchived: boolean): () => void {
    const { cardStore, projectStore } = this
    const undo = this.cardWriter.changeStanding(card, () =>
      isArchived ? cardStore.archive(card) : cardStore.restore(card),
    )
    const project = this.projectOfBoard(card)
    // The undo puts back this value, not the opposite of `isArchived`: a project that was archived
    // before stays so when archiving its card is refused.
    const before = project?.is_archived
    if (project) projectStore.update(project, { is_archived: isArchived })
    return () => {
      undo()
      if (project) projectStore.update(project, { is_archived: before })
    }
  }

  /** The workspace whose main card this is. */
  private projectOfBoard(card: Card): Project | null {
    // A card with a parent gives null, which leaves the project untouched in `update` and
    // `setArchived`.
    return card.parent_id === null ? this.projectStore.tryGet(card.project_id) : null
  }
}
