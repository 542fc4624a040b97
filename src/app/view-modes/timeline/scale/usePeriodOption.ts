/*
 * Offers the stored date range as a writable span of days. Reading falls back to a default, and
 * writing goes to the source's options, skipped if nothing would change.
 */
import { computed, type WritableComputedRef } from 'vue'
import dayjs from '@/app/common/dates/dayjs'
import type { CardSource } from '../../cardSource'
import { dateOf, dayOf, isSameSpan, spanOf, type Span } from '../../dates/days'

/** The period that the view has stored; without one, the weeks around the day on which it opened. */
export function usePeriodOption(source: CardSource): WritableComputedRef<Span> {
  const today = dayOf(dayjs())

  function read(): Span {
    const stored = source.option('dateRange') as { start?: string; end?: string } | null | undefined
    // `dayjs(undefined)` would mean now, whereas null gives an invalid date and so leads to the
    // default.
    const [start, end] = [dayjs(stored?.start ?? null), dayjs(stored?.end ?? null)]
    return start.isValid() && end.isValid() ? spanOf({ start, end }) : { first: today - 15, last: today + 10 }
  }

  return computed({
    get(former) {
      const period = read()
      // Handing back the former object for an equal period keeps watchers from running.
      return former && isSameSpan(former, period) ? former : period
    },
    set(period) {
      if (isSameSpan(period, read())) return
      source.setOption('dateRange', {
        start: dateOf(period.first).format(),
        end: dateOf(period.last).format(),
      })
    },
  })
}
