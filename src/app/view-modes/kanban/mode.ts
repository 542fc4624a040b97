/*
 * Each call builds a new description, with its title translated at that moment.
 */
import { _ } from '@/app/common/translation'

export const kanban = () => ({
  name: 'kanban',
  title: _('Kanban'),
  icon: 'mvfi-kanban',
  groupable: true,
  groupableTwice: true,
})
