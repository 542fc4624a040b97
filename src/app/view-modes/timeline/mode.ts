/*
 * Describes the timeline view mode, translating its title at each call.
 */
import { _ } from '@/app/common/translation'

export const timeline = () => ({
  name: 'timeline',
  title: _('Timeline'),
  icon: 'mvfi-timeline',
  filterable: true,
  groupable: true,
  mobileReadOnly: true,
})
