/*
 * Pairs translated titles with queries for cards assigned to the user, building both anew at each
 * call rather than on import.
 */
import { _ } from '@/app/common/translation'
import { cardTerms, overdueTerm, ownTerms } from '@/app/common/vql'

const mine = (terms: string) => `${ownTerms.assigned} ${terms}`

export const suggestedSearches = () => [
  { title: _('Overdue cards assigned to me'), query: mine(overdueTerm()) },
  { title: _('Due cards assigned to me'), query: mine(`${cardTerms.due} ${cardTerms.open}`) },
  { title: _('Assigned to me'), query: mine(cardTerms.open) },
]
