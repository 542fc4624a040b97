import { _ } from '@/app/common/translation'
import type { FieldValue } from '@/services/records'

/** Their items are pairs of a text and its colour; those of other types are a value and its label. */
const coloredTypes = ['labels', 'indicators']

function titlesOfItem(item: unknown, type: string): unknown[] {
  if (typeof item === 'boolean') return [item ? _('Yes') : _('No')]
  if (Array.isArray(item)) return [item[coloredTypes.includes(type) ? 0 : 1]]
  if (!item || typeof item !== 'object') return [item]
  const { display_name, username, title, name } = item as Record<string, unknown>
  return [display_name, username, title ?? name]
}

/** The server writes what a yes/no field says in English. */
export const titleOfYesOrNo = (title: string): string =>
  title === 'Yes' ? _('Yes') : title === 'No' ? _('No') : title

/** The texts that a field's value stands for: the titles of the groups that it belongs in. */
export function valueTitles({ type, value }: Pick<FieldValue, 'type' | 'value'>): string[] {
  // A reference to a card is one pair, and no list.
  const items: unknown[] = Array.isArray(value) && type !== 'card' ? value : [value]
  return items
    .flatMap((item) => titlesOfItem(item, type))
    .filter((title) => typeof title === 'string' || typeof title === 'number')
    .map(String)
}
