/*
 * Writes a card's label from left to right, with `x` moving on past each part that is drawn. What
 * doesn't fit is left out or cut, and the counter gives way before the title does. Bars and the
 * side list share this code; they differ in the box, the inks and, for bars with room behind them,
 * in the half that is asked for.
 */
import { darken, safeColor, textColor } from '@/app/common/colors'
import { services } from '@/app/registry'
import type { Card } from '@/services/records'
import { barLook, hasRoomForIcons, isShort } from '../bars/barLook'
import type { Bar } from '../layout'
import type { Box, Pen } from './Pen'

export interface Inks {
  fill?: string
  text: string
  soft: string
  indicator: string
}

export const plainInks = (pen: Pen): Inks => ({
  text: pen.token('ink'),
  soft: pen.token('ink-soft'),
  indicator: pen.token('ink-soft'),
})

/**
 * Without a usable card colour the inks have no `fill`, which tells callers to choose a background
 * themselves.
 */
export function inksOf(pen: Pen, card: Card): Inks {
  const fill = safeColor(services.cardModelStore.getCardCompositeModel(card).card_color)
  if (!fill) return plainInks(pen)
  return { fill, text: textColor(fill), soft: textColor(fill), indicator: darken(fill, 30) }
}

interface Label {
  box: Box
  inks: Inks
  /** Absent: both. */
  only?: 'ref' | 'details'
}

const GAP = 4
const ICON = 12 + GAP

/** Reference, state, type, title and counter of a card, as far as the box has room for them. */
export function drawLabel(pen: Pen, bar: Bar, { box, inks, only }: Label): void {
  const { ref, state, indicator, counter } = barLook(bar.card)
  const size = bar.depth ? 12 : 14
  // Puts the baseline a little below the middle: in a box at 0 that is 30 high, size 14 gives 15 +
  // 5.04, so 20.
  const y = Math.round(box.y + box.height / 2 + size * 0.36)
  const right = box.x + box.width - GAP
  let x = box.x + 6

  if (only !== 'details') {
    const writing = { size: 11, color: inks.soft }
    // In a narrow box the reference is centred if it fits whole, and otherwise left out rather
    // than cut.
    if (box.width > 30) x += pen.text(ref, [x, y], writing) + GAP
    else if (pen.measure(ref, 11) <= box.width)
      pen.text(ref, [box.x + box.width / 2, y], { ...writing, align: 'center' })
  }
  // Details that were asked for by themselves are drawn even in a short box.
  if (only === 'ref' || (!only && isShort(box.width))) return

  for (const [name, color] of [
    [state?.icon, inks.soft],
    [indicator, inks.indicator],
  ] as const) {
    if (!name || !hasRoomForIcons(bar.card, box.width)) continue
    pen.icon(name, [x, y], { size: 12, color })
    // The place is taken even if the pen skips the icon because its font isn't loaded.
    x += ICON
  }

  const count = String(counter?.value ?? '')
  const wanted = counter ? pen.measure(count, 12) + 2 * GAP + (bar.canToggle ? ICON : 0) : 0
  // The counter shows only if 30 pixels remain for the title. A number 7 wide with a caret wants 7
  // + 8 + 16 = 31, so from x = 50 `right` must be at least 111.
  const counterWidth = x + wanted + 30 <= right ? wanted : 0
  if (x + 10 > right) return
  const title = { size, color: inks.text, room: right - x - counterWidth, isStruck: bar.card.finished }
  // The counter follows the end of the title as drawn, not the right edge of the box.
  x += pen.text(bar.card.title, [x, y], title) + GAP
  if (!counterWidth) return

  const small = { size: 12, color: inks.text }
  pen.box({ x, y: y - 13, width: counterWidth, height: 17 }, 'rgba(0, 0, 0, 0.1)', { radius: 2 })
  pen.text(count, [x + GAP, y], small)
  if (bar.canToggle)
    pen.icon(bar.isOpen ? 'bi-caret-up-fill' : 'bi-caret-down-fill', [x + counterWidth - ICON, y + 1], small)
}
