import { lookOf } from '@/app/card-view/tile/cardLook'
import { subCardCounter } from '@/app/card/cardLabels'
import { live } from '@/app/live'
import { services } from '@/app/registry'
import type { Card } from '@/services/records'
import type { Bar } from '../layout'
import type { Span } from '../../dates/days'
import { getDateRangePosition, xOf, type Scale } from '../scale/scale'

/** What a bar tells of its card. */
export function barLook(card: Card) {
  const states = live(services.cardStateStore)
  const { model, indicator } = lookOf(card)
  return {
    theme: model?.style_class_name,
    indicator,
    ref: card.ref == null ? '' : `#${card.ref}`,
    state: states.exists(card.state) ? states.getForCard(card) : undefined,
    counter: card.nb_children > 0 ? subCardCounter(card) : undefined,
  }
}

/** Pixels: about what a letter takes, what stands beside a title, and the most that a label outside its bar may. */
const LETTER = 7
const MARKS = 64
const LONGEST_LABEL = 360
/** No bar is drawn narrower. */
const LEAST_WIDTH = 6
/** A bar of this width says enough of any title. */
const ROOMY = 200

/** Too short for more than the reference. */
export const isShort = (width: number): boolean => width <= 45

/** Where a label is short of room, its icons give way to the title. */
export const hasRoomForIcons = (card: Card, room: number): boolean =>
  room >= (card.nb_children ? 3 : 2) * MARKS

/** A title that is too long for its bar stands behind it, if the row has more room there. Answers that room. */
export function roomBehind({ card, next }: Bar, span: Span, scale: Scale): number | undefined {
  const { left, width } = getDateRangePosition(scale, span)
  if (width >= Math.min(card.title.length * LETTER + MARKS, ROOMY)) return undefined
  const free = next === undefined ? Infinity : xOf(scale, next) - left - Math.max(width, LEAST_WIDTH)
  return free > Math.max(width - MARKS / 2, MARKS / 2) ? Math.min(free, LONGEST_LABEL) : undefined
}
