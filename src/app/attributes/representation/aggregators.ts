import dayjs from '@/app/common/dates/dayjs'
import type { ReprWidget } from './reprWidget'

type Aggregator = (widgets: ReprWidget[]) => ReprWidget[]

/** The next date, or the latest of those that have passed. */
function nearest(kept: ReprWidget, next: ReprWidget): ReprWidget {
  const today = dayjs().startOf('day')
  const [date, keptDate] = [next.date!, kept.date!]
  if (date.isBefore(today)) return date.isAfter(keptDate) ? next : kept
  return !date.isAfter(keptDate) || !keptDate.isAfter(today) ? next : kept
}

/** What becomes of widgets that belong together. */
export const aggregators: Record<string, Aggregator> = {
  counter: (widgets) => [
    { ...widgets[0], value: widgets.reduce((sum, { value }) => sum + Number(value), 0) },
  ],
  label: ([first]) => [first],
  avatar: (widgets) =>
    widgets.filter(({ value }, index) => widgets.findIndex((other) => other.value === value) === index),
  date: (widgets) => [widgets.reduce(nearest)],
}
