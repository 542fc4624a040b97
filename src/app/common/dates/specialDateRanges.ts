import type { Dayjs } from 'dayjs'
import { shallowRef } from 'vue'
import { ExtensionList } from '../extensionList'
import { _ } from '../translation'
import dayjs from './dayjs'

declare module '@/app/registry' {
  interface Services {
    specialDateRanges: ReturnType<typeof makeSpecialDateRanges>
  }
}

export interface DateRange {
  start: Dayjs
  end: Dayjs
}

export interface SpecialDateRange {
  /** The name under which views store the range. */
  name: string
  displayedName: string
  startDate: Dayjs
  endDate: Dayjs
}

/** The ranges that date pickers offer by name, measured from the moment of reading. What follows them hears of midnight. */
export function makeSpecialDateRanges() {
  const today = shallowRef(new Date().getDate())
  setInterval(() => (today.value = new Date().getDate()), 60_000)

  const list = new ExtensionList((): SpecialDateRange[] => {
    void today.value
    const now = dayjs()
    const whole = (unit: 'week' | 'month' | 'year', day = now) =>
      [day.startOf(unit), day.endOf(unit)] as const
    const entry = (name: string, displayedName: string, [startDate, endDate]: readonly [Dayjs, Dayjs]) => ({
      name,
      displayedName,
      startDate,
      endDate,
    })
    const yesterday = now.subtract(1, 'day')
    return [
      entry('today', _('Today'), [now, now]),
      entry('yesterday', _('Yesterday'), [yesterday, yesterday]),
      entry('this_week', _('This week'), whole('week')),
      entry('last_week', _('Last week'), whole('week', now.subtract(1, 'week'))),
      entry('last_seven_days', _('Last 7 days'), [now.subtract(6, 'day'), now]),
      entry('last_thirty_days', _('Last 30 days'), [now.subtract(29, 'day'), now]),
      entry('this_month', _('This month'), whole('month')),
      entry('this_year', _('This year'), whole('year')),
    ]
  })
  return Object.assign(list, {
    /** The range that covers the same days: of several, the one that was chosen by its name. */
    matches({ start, end }: DateRange, chosen?: string): SpecialDateRange | undefined {
      const fitting = list
        .get()
        .filter((range) => range.startDate.isSame(start, 'day') && range.endDate.isSame(end, 'day'))
      return fitting.find((range) => [range.name, range.displayedName].includes(chosen!)) ?? fitting[0]
    },
  })
}
