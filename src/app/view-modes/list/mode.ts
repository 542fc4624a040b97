/*
 * Describes the mode through a function, so its title is translated when asked for.
 */
import { _ } from '@/app/common/translation'

export const list = () => ({
  name: 'list',
  title: _('List'),
  icon: 'mvfi-checklist',
  groupable: true,
})
