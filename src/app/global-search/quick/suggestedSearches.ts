import { _ } from '@/app/common/translation'

export const suggestedSearches = () => [
  { title: _('Overdue cards assigned to me'), query: '@me {$date}<today() state!=done' },
  { title: _('Due cards assigned to me'), query: '@me {$date}>= today() state!=done' },
  { title: _('Assigned to me'), query: '@me state!=done' },
]
