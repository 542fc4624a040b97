/*
 * Works out the progress bars of a board and offers three helpers of the view modes as members of
 * a service. `getProgress` chooses the cards that count, and `progressBars` turns their states
 * into shares.
 */
import { percentage } from '@/app/common/percentage'
import { _ } from '@/app/common/translation'
import { live } from '@/app/live'
import { Injectable } from '@/app/registry'
import { getBoardBasicHotkeys } from '@/app/view-modes/groups/useCardSelector'
import { useDragScroll } from '@/app/view-modes/groups/useDragScroll'
import { isUngroupedVisible } from '@/app/view-modes/groups/useLevel'
import type { Card } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    projectViewsBoardUtils: BoardUtils
  }
}

export interface ProgressBar {
  title: string
  /** In whole percent. */
  progress: number
  css_class: 'progress-bar-success' | 'progress-bar-warning'
}

/** What the grouped modes of a board have in common above their lists. */
export class BoardUtils extends Injectable('boardContext', 'cardStore') {
  readonly isUngroupedVisible = isUngroupedVisible
  readonly getBoardBasicHotkeys = getBoardBasicHotkeys
  readonly activateBoardScroll = useDragScroll

  /** How far the board's own cards are, leaving out those that the board doesn't show. */
  getProgress(board: Card, options: { showUngroupedCards?: unknown }): ProgressBar[] {
    const level = this.boardContext.getFirstGroupBy()
    // Only the first level of grouping matters. If its list of ungrouped cards isn't visible, the
    // cards of that list don't count; otherwise, or without grouping, nothing is left out.
    const isHidden =
      level && !this.isUngroupedVisible(level, !!options.showUngroupedCards)
        ? (card: Card) => level.ungroupedCardsStore.match(card)
        : () => false
    const cards = live(this.cardStore).scopedByParent(board, false).query()
    return progressBars(cards.filter((card) => !isHidden(card)).toArray())
  }
}

export function progressBars(cards: Pick<Card, 'state'>[]): ProgressBar[] {
  const count = (...states: Card['state'][]) => cards.filter(({ state }) => states.includes(state)).length
  const completed = count('completed')
  const started = count('in_progress', 'waiting')
  // Cards in a state not named here are missing from the total. With 2 completed, 3 in progress, 1
  // waiting and 2 undecided it is 8, which gives bars of 25 and 50.
  const total = completed + started + count('undecided', 'accepted')
  const bars: ProgressBar[] = [
    { title: _('Completed'), progress: percentage(completed, total), css_class: 'progress-bar-success' },
    { title: _('In Progress'), progress: percentage(started, total), css_class: 'progress-bar-warning' },
  ]
  // The counts must stand in the order of `bars`. They are tested instead of the percentages, so a
  // small share that rounds to 0 keeps its bar. Without cards there are no bars.
  return bars.filter((_bar, index) => [completed, started][index] > 0)
}
