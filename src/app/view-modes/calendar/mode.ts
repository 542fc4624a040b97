/*
 * Describes the calendar mode; its title is translated at each call.
 */
import { _ } from '@/app/common/translation'

export const calendar = () => ({
  name: 'calendar',
  title: _('Calendar'),
  icon: 'calendar',
})
