/*
 * Builds the sentence that describes a schedule, from values already in local time. Each clause is
 * a translated text with one named gap, filled with words or colour chips. Clauses that do not
 * apply yield false and so render nothing.
 */
import { h, type VNode } from 'vue'
import ColorChip from '@/app/common/colors/ColorChip.vue'
import { _ } from '@/app/common/translation'
import FilledText from '@/app/common/translation/FilledText'
import { live } from '@/app/live'
import type { CardGroup } from '@/services/records'
import { localClock, weekdayNames } from './localClock'
import type { Recurrence } from './recurrence'
import './recap.css'

const word = (text: string | number) => h('span', { class: 'recap-word' }, text)
const chip = ({ title, color }: CardGroup) => h(ColorChip, { class: 'group', label: title, color })
/**
 * Sorts a copy, as the days belong to the caller's selection. The comparison is needed because the
 * default order is by text and would put 10 before 2.
 */
const ascending = (days: number[]) => days.toSorted((a, b) => a - b)

/** A part of the sentence; several values read "a, b and c". */
function clause(text: string, name: string, values: VNode[]): VNode {
  // For three values this gives "", ", " and " and "; for two, "" and " and ".
  const before = (index: number) => (!index ? '' : index < values.length - 1 ? ', ' : ` ${_('and')} `)
  return h(FilledText, { text }, { [name]: () => values.flatMap((value, index) => [before(index), value]) })
}

/** A schedule in words: "every week on Monday and Friday at 09:00 in To do". */
export function recap(chosen: Recurrence, groups: readonly CardGroup[]): VNode {
  const { frequency, monthdays, weekdays, hour, minutes, amPm } = chosen
  const period = { daily: _('day'), weekly: _('week'), monthly: _('month') }[frequency]
  const names = weekdayNames('dddd')
  // Day 0 and the first name both stand for the first day of the language's week, so the number
  // serves as index unshifted.
  const days = ascending(weekdays).map((day) => word(names[day]))
  const time = `${hour}:${minutes}${localClock().isAmPm ? ` ${amPm}` : ''}`
  const chips = groups.map((group) => chip(live(group)))
  return h('span', { class: 'recurrence-recap' }, [
    clause(_('every {frequency}'), 'frequency', [word(period)]),
    frequency === 'monthly' && clause(_(' on {monthdays}'), 'monthdays', ascending(monthdays).map(word)),
    frequency === 'weekly' && clause(_(' on {weekdays}'), 'weekdays', days),
    clause(_(' at {hour}'), 'hour', [word(time)]),
    chips.length > 0 && clause(_(' in {groups}'), 'groups', chips),
  ])
}
