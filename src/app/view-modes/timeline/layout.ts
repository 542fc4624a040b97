import type { Card, Id } from '@/services/records'
import { joinSpans, type Day, type Span } from '../dates/days'

export const getDefaultRowHeight = (isSubcard: boolean): number => (isSubcard ? 29 : 39)

/** What the layout asks about a card. */
export interface CardFacts {
  /** Whether its type has the date field. */
  takesPart: (card: Card) => boolean
  spanOf: (card: Card) => Span | undefined
  /** The card whose sub-cards it shows: for a mirror, the one that it stands for. */
  parentIdOf: (card: Card) => Id
  /** In their order; none at all where they must not unfold. */
  childrenOf: (card: Card) => readonly Card[] | undefined
  isOpen: (card: Card) => boolean
}

/** The place of a card in its lane: in days sideways, in pixels downwards. */
export interface Bar {
  /** A card can show below several mirrors of its parent. */
  key: string
  card: Card
  depth: number
  top: number
  /** Of its own row and those of its open sub-cards. */
  height: number
  span?: Span
  /** Of the card together with all below it, if any of those has dates. */
  band?: Span
  canToggle: boolean
  isOpen: boolean
  /** Where the next bar of its row begins. */
  next?: Day
}

export interface Layout {
  /** Each before its sub-cards. */
  bars: Bar[]
  height: number
}

interface LayoutOptions {
  /** Cards whose days don't overlap share rows, and cards without dates have none. */
  compact: boolean
  /** Asked of the cards of the lane, not of their sub-cards. In shared rows, the others leave gaps. */
  isShown?: (card: Card) => boolean
}

/** A bar with its open sub-cards. Their tops count from below its own row. */
interface Branch {
  bar: Bar
  below: Branch[]
}

const wholeOf = ({ bar }: Branch) => (bar.band ?? bar.span)!

/** Each goes into the first row that is free from its first day on. */
function buildCompactModeRows(branches: Branch[]): Branch[][] {
  const rows: Branch[][] = []
  const ends: Day[] = []
  const dated = branches.filter(wholeOf).sort((a, b) => wholeOf(a).first - wholeOf(b).first)
  for (const branch of dated) {
    const { first, last } = wholeOf(branch)
    let index = 0
    while (ends[index] >= first) index++
    const row = (rows[index] ??= [])
    if (row.length) row[row.length - 1].bar.next = first
    row.push(branch)
    ends[index] = last
  }
  return rows
}

/** Sets the tops. Answers those that got a place, and the height of all. */
function stack(branches: Branch[], compact: boolean): [placed: Branch[], height: number] {
  const rows = compact ? buildCompactModeRows(branches) : branches.map((branch) => [branch])
  let top = 0
  for (const row of rows) {
    for (const { bar } of row) bar.top = top
    top += Math.max(...row.map(({ bar }) => bar.height))
  }
  return [rows.flat(), top]
}

/** Where the cards of one lane stand. The screen and the exported picture are both drawn from it. */
export function layOut(cards: readonly Card[], facts: CardFacts, options: LayoutOptions): Layout {
  const { compact, isShown = () => true } = options

  /** `above` are the cards whose sub-cards lead here: mirrors could lead in circles. */
  function grow(card: Card, above: readonly Id[], path: string): Branch {
    const key = `${path}/${card.id}`
    const depth = above.length
    const span = facts.spanOf(card)
    const height = getDefaultRowHeight(depth > 0)
    const bar: Bar = { key, card, depth, top: 0, height, span, canToggle: false, isOpen: false }
    const children = card.nb_children && !above.includes(facts.parentIdOf(card)) && facts.childrenOf(card)
    if (!children) return { bar, below: [] }

    const through = [...above, facts.parentIdOf(card)]
    const branches = children.map((child) => grow(child, through, key))
    const descendants = branches.map(wholeOf).reduce<Span | undefined>(joinSpans, undefined)
    bar.band = descendants && joinSpans(span, descendants)
    bar.canToggle = true
    bar.isOpen = facts.isOpen(card)
    const listed = bar.isOpen ? branches.filter((branch) => facts.takesPart(branch.bar.card)) : []
    const [below, heightBelow] = stack(listed, compact)
    bar.height += heightBelow
    return { bar, below }
  }

  const bars: Bar[] = []
  function collect({ bar, below }: Branch, offset: number): void {
    bar.top += offset
    bars.push(bar)
    for (const branch of below) collect(branch, bar.top + getDefaultRowHeight(bar.depth > 0))
  }

  const listed = cards.filter((card) => facts.takesPart(card) && (compact || isShown(card)))
  const [placed, height] = stack(
    listed.map((card) => grow(card, [], '')),
    compact,
  )
  for (const branch of placed) if (isShown(branch.bar.card)) collect(branch, 0)
  return { bars, height }
}
