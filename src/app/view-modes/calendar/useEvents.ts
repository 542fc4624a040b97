import type { EventInput, EventSourceFuncInfo } from '@fullcalendar/vue3'
import { watchDebounced } from '@vueuse/core'
import { computed, proxyRefs, shallowReactive, shallowRef, watch } from 'vue'
import dayjs from '@/app/common/dates/dayjs'
import { useServices } from '@/app/registry'
import { useScreen } from '@/app/screen'
import type { Id } from '@/services/records'
import type { Day } from '../dates/days'
import type { CalendarEvent, Period } from './calendarEvent'
import { thinOut } from './crowding'
import { eventInput } from './eventInputs'
import { placeCards } from './placeCards'
import type { CalendarWidgetProps } from './widgetProps'

const PER_DAY = { month: 3, week: 20 }

/** Feeds the library with the events of the period that it shows, and has it `refetch` when they differ. */
export function useEvents(props: CalendarWidgetProps, refetch: () => void) {
  const { calendarWidget } = useServices()
  const period = shallowRef<Period>()
  const unfolded = shallowReactive(new Set<Day>())
  /** Cards that the user has moved: they don't vanish into a crowded day. */
  const moved = shallowReactive(new Set<Id | undefined>())
  /** Gestures and writes under way. New events would take away the one that is held, or show its old date. */
  const holds = shallowRef(0)

  const placed = computed(() => {
    if (!period.value || props.eventSource) return undefined
    const editable = !!(props.editable || props.cardsEditable)
    return placeCards(props.cards ?? [], {
      period: period.value,
      fieldIds: props.cardDateAttributeIds,
      editable,
    })
  })
  watchDebounced(
    placed,
    (lists) => lists && props.onEventSourceUpdate?.(lists.scheduled, lists.unscheduled),
    { debounce: 60 },
  )

  const thinned = computed(() => {
    if (!placed.value) return { shown: [], crowded: [] }
    const { start, stop } = period.value!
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
  const inputs = computed(() =>
    thinned.value.shown.filter(({ dates }) => dates?.start).map(({ event }) => eventInput(event)),
  )

  // Most changes of cards change nothing here.
  const content = computed(() => JSON.stringify(inputs.value))
  let handed: string | undefined
  watch([content, holds], () => holds.value || content.value === handed || refetch())
  watch(() => props.eventSource, refetch)
  useScreen().on('calendarUpdateEvents', refetch)

  function fetch(range: EventSourceFuncInfo, show: (events: EventInput[]) => void): void {
    const [start, stop] = [dayjs(range.start), dayjs(range.end)]
    if (!period.value?.start.isSame(start) || !period.value.stop.isSame(stop)) {
      period.value = { start, stop }
      unfolded.clear()
    }
    handed = content.value
    if (!props.eventSource) return show(inputs.value)
    props.eventSource(start, stop, 'local', (events) => show(events.map(eventInput)))
  }

  const hold = () => void holds.value++
  const release = () => void holds.value--

  /** Leaves an event where it was dropped while that is saved. Then it stands where its card says. */
  async function whileSaving({ cardId }: CalendarEvent, save: () => unknown): Promise<void> {
    hold()
    moved.add(cardId)
    try {
      await save()
    } finally {
      handed = undefined
      release()
    }
  }

  const toggleDay = (day: Day) => void (unfolded.delete(day) || unfolded.add(day))
  const crowded = computed(() => thinned.value.crowded)
  return proxyRefs({ fetch, hold, release, whileSaving, crowded, toggleDay })
}
