import { _ } from '@/app/common/translation'

declare module '@/app/common/appEvents' {
  interface AppEvents {
    /** Has an open quick search look for this query. */
    doGlobalSearch: [query: string]
  }
}

export const suggestedSearches = () => [
  { title: _('Overdue cards assigned to me'), query: '@me {$date}<today() state!=done' },
  { title: _('Due cards assigned to me'), query: '@me {$date}>= today() state!=done' },
  { title: _('Assigned to me'), query: '@me state!=done' },
]
