/*
 * Gives a timeline its view of the stored cards: which days each covers, which sub-cards show
 * below it, and the means to change both. Reads go through the real card to the first field its
 * type offers, and a range still being saved takes precedence over the stored one. The layout gets
 * `facts`; toggling and loading build on the same functions, so layout and actions agree on what a
 * card's sub-cards are.
 */
import { computed, shallowReactive } from 'vue'
import { loadMissingSubCards, loadSubCards, mustLoadSubCards } from '@/app/card-view/tile/loadSubCards'
import { keepTrying } from '@/app/common/records/tryLater'
import { parentShownBy, subCardChoices } from '@/app/card-view/tile/subCardChoices'
import { useTileView } from '@/app/card-view/tile/tileView'
import { isValidMirror } from '@/app/card/store/links'
import { parseDateRange } from '@/app/common/dates/dateValue'
import type { DateRange } from '@/app/common/dates/specialDateRanges'
import { _ } from '@/app/common/translation'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import { rootScreen } from '@/app/screen'
import type { Attribute, Card, Id } from '@/services/records'
import { dateValueOf, realCard, writeCardDates } from '../dates/cardDates'
import { remembering } from '../dates/remembering'
import { useOfferedField } from '../dates/useOfferedField'
import { cardsByParent } from './cardsByParent'
import type { CardFacts } from './layout'
import { spanOf, type Span } from '../dates/days'
import { TOGGLE_KEY } from './timelineContext'

/** Reading a date takes longer than all the rest of a layout, and cards share a few hundred. */
const parsed = remembering<Span | undefined>()

/** The dates and sub-cards of the stored cards, as a timeline with these fields reads and writes them. */
export function useTimelineCards(fields: () => readonly Attribute[]) {
  const { cardStore, swalService } = useServices()
  const view = useTileView()

  const offeredField = useOfferedField(fields)
  function fieldOf(card: Card): Attribute | undefined {
    const real = realCard(card)
    return real ? offeredField(real) : undefined
  }

  function storedValueOf(card: Card) {
    const field = fieldOf(card)
    return field && dateValueOf(realCard(card)!, field)
  }

  /** What is being written shows in place of what is stored. */
  const unsaved = shallowReactive(new Map<Card | null, DateRange>())
  // Looked up by the real card, so a mirror and its card both show the new dates during a save.
  function rangeOf(card: Card): DateRange | undefined {
    return unsaved.get(realCard(card)) ?? parseDateRange(storedValueOf(card))
  }

  /** Answers whether the server took it. */
  async function write(card: Card, range: DateRange): Promise<boolean> {
    const real = realCard(card)
    // A mirror may have lost its card during the drag.
    if (!real) void swalService.error(_('The mirrored card is not in store'))
    const field = fieldOf(card)
    if (!real || !field) return false
    // Set before the request goes out, so the bar stays where it was dropped while the answer is
    // pending.
    unsaved.set(real, range)
    const isSaved = await writeCardDates(real, field, range)
    // A second drag may have replaced the range meanwhile; only the write that set the current one
    // removes it. After a refusal the stored dates show again.
    if (unsaved.get(real) === range) unsaved.delete(real)
    return isSaved
  }

  function daysOf(card: Card): Span | undefined {
    const find = () => {
      const range = rangeOf(card)
      return range && spanOf(range)
    }
    // An unsaved range must not be remembered under the text of the stored value, or other cards
    // with that text would get its days.
    if (unsaved.size && unsaved.has(realCard(card))) return find()
    const value = storedValueOf(card)
    if (!value) return undefined
    // The text of the value is the key, so cards with equal dates share one parsed span. An end
    // without a start gives a key such as `null 2024-04-04`.
    return parsed(typeof value === 'string' ? value : `${value.start} ${value.end}`, find)
  }

  // Grouped once for all cards rather than searched again for each one in a layout.
  const children = computed(() => cardsByParent(view.isViewIncludeArchives()))
  const parentIdOf = (card: Card): Id => parentShownBy(card).id
  const placeOf = (card: Card) => ({ key: TOGGLE_KEY, parent: parentShownBy(card) })
  const isOpen = (card: Card) => live(subCardChoices).read(placeOf(card), 'show-children')

  const facts: CardFacts = {
    takesPart: (card) => !!fieldOf(card),
    spanOf: daysOf,
    parentIdOf,
    isOpen,
    // Undefined means that the card cannot show sub-cards here; an empty list means that none are
    // in the store.
    childrenOf(card) {
      const parent = parentShownBy(card)
      // A mirror somewhere below the card it shows would contain itself, and opening it would nest
      // without end.
      if (isValidMirror(card) && cardStore.isCardDescendantOf(card, parent)) return undefined
      // Copied first, because sorting in place would reorder the list shared through `children`.
      return [...(children.value.get(parent.id) ?? [])].sort((a, b) => a.position - b.position)
    },
  }

  function toggleChildren(card: Card): void {
    // Read before the broadcast: a tile may write the choice itself, and reading afterwards would
    // turn it round again.
    const opens = !isOpen(card)
    // Tiles first: one that finds the choice made has nothing to do.
    rootScreen.broadcast(`${TOGGLE_KEY}:toggleChildren`, parentIdOf(card), opens)
    subCardChoices.write(placeOf(card), 'show-children', opens)
    // Closing never loads, and opening does so just when sub-cards are missing.
    if (opens && mustLoadSubCards(card))
      void keepTrying(() => loadSubCards(card, view.isViewIncludeArchives()))
  }

  const loadMissing = (card: Card) => loadMissingSubCards(card, view.isViewIncludeArchives())

  /** Of these cards and of all below them, however deep. */
  function showAllChildren(roots: Iterable<Card>, isShown: boolean): void {
    // A set visits what is added during the loop, and each card once. So it doubles as the queue,
    // and the walk ends even if a card turns up twice.
    const found = new Set(roots)
    for (const card of found) {
      // Goes by the card's own count, so the choice is also written where the sub-cards are not
      // loaded yet; the walk just cannot go below them.
      if (!card.nb_children) continue
      subCardChoices.write(placeOf(card), 'show-children', isShown)
      for (const child of facts.childrenOf(card) ?? []) found.add(child)
    }
  }

  return { ...facts, rangeOf, write, toggleChildren, showAllChildren, loadMissing }
}

export type TimelineCards = ReturnType<typeof useTimelineCards>
