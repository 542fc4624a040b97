/*
 * Supplies the date picker with translated labels, some as plain texts and some as functions that
 * it calls with a day or a unit.
 */
import type { AriaLabelsConfig } from '@vuepic/vue-datepicker'
import { services } from '@/app/registry'
import { _ } from '../translation'

/**
 * Whatever is neither hours nor minutes counts as seconds.
 */
const unitName = (unit: string) =>
  unit === 'hours' ? _('Hours') : unit === 'minutes' ? _('Minutes') : _('Seconds')

/** What a screen reader calls the controls of the date picker, whose own words are English. */
export const calendarLabels = (): Partial<AriaLabelsConfig> => ({
  menu: _('Calendar'),
  // With the weekday and the full date, as in "Sunday, March 1, 2026".
  day: ({ value }) => services.dateFormatter.format(value, 'dddd, LL'),
  prevMonth: _('Previous month'),
  nextMonth: _('Next month'),
  openMonthsOverlay: _('Month'),
  openYearsOverlay: _('Year'),
  monthPicker: () => _('Month'),
  yearPicker: () => _('Year'),
  toggleOverlay: _('Back'),
  timePicker: _('Time'),
  openTpOverlay: unitName,
  timeOverlay: unitName,
  incrementValue: (unit) => `${unitName(unit)} +`,
  decrementValue: (unit) => `${unitName(unit)} −`,
  amPmButton: 'AM/PM',
})
