import { holds } from '@/app/common/records/write'
import type { FieldValue, StoredFile } from '@/services/records'
import { isEqual } from '@/store'

/** What a list knows an item by, as it is sent and as it is answered. */
const keyOf = (item: unknown): unknown =>
  Array.isArray(item) ? keyOf(item[0]) : ((item as { id?: unknown } | null)?.id ?? item)

function isItem(held: unknown, sent: unknown): boolean {
  // Labels bring more colours than the server keeps.
  if (Array.isArray(sent)) return Array.isArray(held) && isEqual(held, sent.slice(0, held.length))
  // A linked file has no id yet, and perhaps no name.
  const { url, name } = (sent ?? {}) as Partial<StoredFile>
  return url ? holds(held as object, name ? { url, name } : { url }) : keyOf(held) === keyOf(sent)
}

/** Labels go out as a text with its colour, files as a list. */
export function hasItem(entry: FieldValue | undefined, sent: unknown): boolean {
  const held = entry?.value
  const items: unknown[] = Array.isArray(sent) && typeof sent[0] !== 'string' ? sent : [sent]
  return Array.isArray(held) && items.every((item) => held.some((one) => isItem(one, item)))
}

/** Whether the vote of a person is as it was sent: above 0 for, below 0 against. */
export function hasVoted(userId: unknown, entry: FieldValue | undefined, sent: unknown): boolean {
  const votes = entry?.value as Partial<Record<'likes' | 'dislikes', { id: number }[]>> | undefined
  const isOn = (side: 'likes' | 'dislikes') => !!votes?.[side]?.some(({ id }) => id === userId)
  return isOn('likes') === Number(sent) > 0 && isOn('dislikes') === Number(sent) < 0
}

const isObject = (item: unknown): item is object => typeof item === 'object' && item !== null

/** Whether a stored value is the one that was sent. Nothing, where the server keeps that in a form of its own. */
export function isStored(held: unknown, sent: unknown): boolean | undefined {
  if (isObject(held) && isObject(sent) && !Array.isArray(sent)) return holds(held, sent)
  const [items, wanted] = [held, sent].map((value) => [value ?? null].flat().map(keyOf))
  if ([...items, ...wanted].some(isObject)) return undefined
  const isSame = (item: unknown, at: number) => {
    const other = wanted[at]
    return typeof item === 'number' ? item === Number(other) : String(item).trim() === String(other).trim()
  }
  // A card or a link with its title is a pair. The link was sent as one text.
  if (Array.isArray(held) && !Array.isArray(sent) && held.length > 1)
    return (
      isSame(items[0], 0) || (typeof sent === 'string' && held.every((part) => sent.includes(String(part))))
    )
  return items.length === wanted.length && items.every(isSame)
}
