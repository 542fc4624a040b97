import { computed, shallowReactive } from 'vue'
import { parentShownBy, subCardChoices } from '@/app/card-view/tile/subCardChoices'
import { useTileView } from '@/app/card-view/tile/tileView'
import { isValidMirror } from '@/app/card/store/links'
import { parseDateRange } from '@/app/common/dates/dateValue'
import type { DateRange } from '@/app/common/dates/specialDateRanges'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import { rootScreen } from '@/app/screen'
import type { Attribute, Card, Id } from '@/services/records'
import { dateValueOf, realCard, writeCardDates } from '../dates/cardDates'
import type { CardFacts } from './layout'
import { spanOf, type Span } from './scale/days'
import { TOGGLE_KEY } from './timelineContext'

/** Asks once for each key. */
function remembering<Value>() {
  const known = new Map<string, Value>()
  return (key: string, find: () => Value): Value => {
    if (!known.has(key)) known.set(key, find())
    return known.get(key)!
  }
}

/** The dates and sub-cards of the stored cards, as a timeline with these fields reads and writes them. */
export function useTimelineCards(fields: () => readonly Attribute[]) {
  const { cardModelStore, cardStore } = useServices()
  const view = useTileView()

  /** Thousands of cards share a few types. */
  const offered = computed(() => {
    live(cardModelStore)
    const [wanted, once] = [fields(), remembering<Attribute | undefined>()]
    return (card: Card) =>
      once(`${card.project_id} ${card.model_id}`, () =>
        wanted.find((field) => cardModelStore.isAttributeAvailableForCard(card, field)),
      )
  })

  function fieldOf(card: Card): Attribute | undefined {
    const real = realCard(card)
    return real ? offered.value(real) : undefined
  }

  function storedValueOf(card: Card) {
    const field = fieldOf(card)
    return field && dateValueOf(realCard(card)!, field)
  }

  /** What is being written shows in place of what is stored. */
  const unsaved = shallowReactive(new Map<Card | null, { range: DateRange | null }>())
  function rangeOf(card: Card): DateRange | undefined {
    const written = unsaved.get(realCard(card))
    return written ? (written.range ?? undefined) : parseDateRange(storedValueOf(card))
  }

  /** Answers whether the server took it. */
  async function write(card: Card, range: DateRange | null): Promise<boolean> {
    const [real, written] = [realCard(card), { range }]
    const field = offered.value(real ?? card)
    if (!field) return false
    unsaved.set(real, written)
    const isSaved = await writeCardDates(card, field, range)
    if (unsaved.get(real) === written) unsaved.delete(real)
    return isSaved
  }

  // Reading a date takes longer than all the rest of a layout.
  const parsed = remembering<Span | undefined>()
  function daysOf(card: Card): Span | undefined {
    const find = () => {
      const range = rangeOf(card)
      return range && spanOf(range)
    }
    if (unsaved.size && unsaved.has(realCard(card))) return find()
    const value = storedValueOf(card)
    if (!value) return undefined
    return parsed(typeof value === 'string' ? value : `${value.start} ${value.end}`, find)
  }

  const children = computed(() => {
    const withArchived = view.isViewIncludeArchives()
    const byParent = new Map<Card['parent_id'], Card[]>()
    for (const card of live(cardStore).query()) {
      if (card.is_template || (card.is_archived && !withArchived)) continue
      if (!byParent.has(card.parent_id)) byParent.set(card.parent_id, [])
      byParent.get(card.parent_id)!.push(card)
    }
    return byParent
  })

  const parentIdOf = (card: Card): Id => parentShownBy(card).id
  const placeOf = (card: Card) => ({ key: TOGGLE_KEY, parent: parentShownBy(card) })
  const isOpen = (card: Card) => live(subCardChoices).read(placeOf(card), 'show-children')
  const isForeign = (card: Card) => isValidMirror(card) && !view.isCardInActiveProject(card.link ?? card)

  const facts: CardFacts = {
    takesPart: (card) => !!fieldOf(card),
    spanOf: daysOf,
    parentIdOf,
    isOpen,
    childrenOf(card) {
      const parent = parentShownBy(card)
      if (isValidMirror(card) && cardStore.isCardDescendantOf(card, parent)) return undefined
      return [...(children.value.get(parent.id) ?? [])].sort((a, b) => a.position - b.position)
    },
  }

  function toggleChildren(card: Card): void {
    const opens = !isOpen(card)
    // Tiles first: one that finds the choice made has nothing to do.
    rootScreen.broadcast(`${TOGGLE_KEY}:toggleChildren`, parentIdOf(card), opens)
    subCardChoices.write(placeOf(card), 'show-children', opens)
    const parent = opens && isForeign(card) && realCard(card)
    if (!parent) return
    void cardStore.loader().loadChildrenOf(parent)
    if (view.isViewIncludeArchives()) void cardStore.loader().loadArchivedChildrenOf(parent)
  }

  return { ...facts, rangeOf, write, toggleChildren }
}

export type TimelineCards = ReturnType<typeof useTimelineCards>
