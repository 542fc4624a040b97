import { refAutoReset } from '@vueuse/core'
import { onScopeDispose, proxyRefs, shallowRef } from 'vue'
import { callOffByEscape, keepFromBrowser, swallowClick } from '@/app/common/drag'
import type { Card } from '@/services/records'
import { outlivedDrag } from '../../dates/cardDates'
import { isSameSpan, spanOf, type Span } from '../../dates/days'
import { cellAt, xOf } from '../scale/scale'
import type { TimeScale } from '../scale/useTimeScale'
import type { TimelineCards } from '../useTimelineCards'
import { reshape, type Gesture } from './reshape'

/** A bar as it would be if the mouse let go now. */
export interface Draft {
  card: Card
  gesture: Gesture
  span?: Span
}

interface Surroundings {
  time: TimeScale
  cards: TimelineCards
  isEditable: () => boolean
  /** The part of the window that shows the scale. */
  area: () => Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>
}

/** Drawing, moving and stretching bars with the mouse. Nothing is written before it lets go. */
export function useBarGestures({ time, cards, isEditable, area }: Surroundings) {
  const draft = shallowRef<Draft>()
  /** For as long as a refused bar takes to slide back. */
  const isReturning = refAutoReset(false, 400)
  let drag: AbortController | undefined

  const canEdit = (card: Card) => isEditable() && !card.is_archived
  const cellUnder = ({ clientX }: MouseEvent) => cellAt(time.scale, clientX - area().left + time.left)

  function isOverScale({ clientX: x, clientY: y }: MouseEvent): boolean {
    const { left, right, top, bottom } = area()
    return x >= left && x <= right && y >= top && y <= bottom
  }

  function stop(): void {
    drag?.abort()
    draft.value = undefined
  }

  /** A press that begins nothing goes on to scroll the timeline. */
  function begin(gesture: Gesture, card: Card, press: MouseEvent): void {
    if (press.button !== 0 || press.shiftKey || !canEdit(card)) return
    press.stopPropagation()
    stop()
    const before = cards.rangeOf(card)
    const from = cellUnder(press)
    let range = before
    let hasMoved = false

    function follow(event: MouseEvent): void {
      const isAway = gesture === 'place' && !isOverScale(event)
      const next = isAway
        ? before
        : reshape(gesture, before, { unit: time.scale.unit, from, to: cellUnder(event) })
      const span = next ? spanOf(next) : undefined
      if (gesture === 'move' && next !== before && xOf(time.scale, span!.first) < 0) return
      range = next
      hasMoved ||= next !== before
      if (!draft.value || !isSameSpan(span, draft.value.span)) draft.value = { card, gesture, span }
    }

    async function finish(): Promise<void> {
      stop()
      // A bar that is back in its place was not clicked either.
      if (hasMoved) swallowClick()
      if (range === before || range === undefined || !outlivedDrag(card.id) || !canEdit(card)) return
      if (!(await cards.write(card, range))) isReturning.value = true
    }

    drag = new AbortController()
    const { signal } = drag
    document.addEventListener('mousemove', follow, { signal })
    document.addEventListener('mouseup', () => void finish(), { signal })
    callOffByEscape(signal, stop)
    keepFromBrowser(signal)
    follow(press)
  }

  onScopeDispose(stop)
  return proxyRefs({ draft, isReturning, canEdit, begin })
}

export type BarGestures = ReturnType<typeof useBarGestures>
