/*
 * Holds the current local day as a number in a ref.
 */
import { useIntervalFn } from '@vueuse/core'
import { shallowRef, type ShallowRef } from 'vue'
import dayjs from '@/app/common/dates/dayjs'
import { dayOf, type Day } from './days'

/** Screens stay open past midnight. */
export function useToday(): Readonly<ShallowRef<Day>> {
  const today = shallowRef(dayOf(dayjs()))
  // Most ticks assign the same number, which wakes none of the ref's readers.
  useIntervalFn(() => (today.value = dayOf(dayjs())), 60_000)
  return today
}
