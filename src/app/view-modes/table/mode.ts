import { _ } from '@/app/common/translation'

export const table = () => ({
  name: 'table',
  title: _('Table'),
  icon: 'table',
  filterable: true,
  groupable: true,
})
