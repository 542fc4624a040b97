import { watchDebounced } from '@vueuse/core'
import { computed, shallowReactive, shallowRef, watch } from 'vue'
import { useServices } from '@/app/registry'
import { useScreen } from '@/app/screen'
import type { Id } from '@/services/records'
import type { Day } from '../dates/days'
import type { CalendarEvent, Period } from './calendarEvent'
import { thinOut } from './crowding'
import { placeCards } from './placeCards'
import type { CalendarWidgetProps } from './widgetProps'

const PER_DAY = { month: 3, week: 20 }

/** The events of the period that shows. */
export function useEvents(props: CalendarWidgetProps, period: () => Period) {
  const { calendarWidget } = useServices()
  const isEditable = () => !!(props.editable || props.cardsEditable || props.groupsEditable)
  const unfolded = shallowReactive(new Set<Day>())
  /** Cards that the user has moved: they don't vanish into a crowded day. */
  const moved = shallowReactive(new Set<Id | undefined>())
  /** Events in the user's hand, and those whose new dates are being saved: they stand there, not where their cards say. */
  const held = shallowReactive(new Map<Id, CalendarEvent>())

  const placed = computed(() => {
    if (props.eventSource) return undefined
    const editable = !!(props.editable || props.cardsEditable)
    return placeCards(props.cards ?? [], {
      period: period(),
      fieldIds: props.cardDateAttributeIds,
      editable,
    })
  })
  watchDebounced(
    placed,
    (lists) => lists && props.onEventSourceUpdate?.(lists.scheduled, lists.unscheduled),
    { debounce: 60, immediate: true },
  )

  const thinned = computed(() => {
    if (!placed.value) return { shown: [], crowded: [] }
    const { start, stop } = period()
    // Plain copies: the reactive sets would keep track of every question.
    const kept = new Set([...moved, props.selectedCardId])
    const groups = (props.groups ?? []).map((group) => {
      const event = calendarWidget.groupToEvent(group)
      return { card: undefined, event, dates: event }
    })
    return thinOut([...groups, ...placed.value.scheduled], {
      period: { start, stop },
      perDay: stop.diff(start, 'day') > 7 ? PER_DAY.month : PER_DAY.week,
      unfolded: new Set(unfolded),
      isKept: ({ card }) => !card || kept.has(card.id),
    })
  })

  const sourced = shallowRef<CalendarEvent[]>([])
  function askSource(): void {
    const asked = period()
    props.eventSource?.(asked.start, asked.stop, 'local', (events) => {
      if (asked !== period()) return
      sourced.value = events.map((event) => ({ ...event, editable: event.editable && isEditable() }))
    })
  }
  watch([() => props.eventSource, period], askSource, { immediate: true })
  useScreen().on('calendarUpdateEvents', askSource)

  const shown = computed(() => {
    const events = props.eventSource ? sourced.value : thinned.value.shown.map(({ event }) => event)
    const inHand = [...held.values()]
    // A card from outside has no dates here yet: the one that it gets may be stored before the answer comes.
    const isHeld = ({ id, cardId, groupId }: CalendarEvent) =>
      inHand.some((one) => one.groupId === groupId && (one.id === id || (!one.attr && one.cardId === cardId)))
    return [...events.filter((event) => event.start && !isHeld(event)), ...inHand]
  })

  const hold = (event: CalendarEvent) => void held.set(event.id, event)
  const release = ({ id }: CalendarEvent) => void held.delete(id)

  /** Leaves an event where it was dropped while that is saved. Then it stands where its card says. */
  async function whileSaving(event: CalendarEvent, save: () => unknown): Promise<void> {
    hold(event)
    moved.add(event.cardId)
    try {
      await save()
    } finally {
      // It may have been taken up again meanwhile.
      if (held.get(event.id) === event) release(event)
    }
  }

  const toggleDay = (day: Day) => void (unfolded.delete(day) || unfolded.add(day))
  const crowded = computed(() => new Map(thinned.value.crowded.map(({ day, hidden }) => [day, hidden])))
  return { isEditable, shown, crowded, hold, release, whileSaving, toggleDay }
}
