/*
 * Turns what clients send into what a card keeps, and kept values into answers, by the rules in
 * fieldTypes. Setting, adding and removing first go through settable, which refuses types without
 * a read. For list types, setting and adding meet in withItems and differ only in the list they
 * start from: an empty one or the held one. Nothing is stored here: callers get the new value
 * back.
 */
import type { Attribute, FieldTypeName } from '../../../src/services/records.ts'
import type { StoredCard, StoredProject } from '../../db.ts'
import { badRequest } from '../../refusal.ts'
import type { Writing } from './fieldTypes/fieldType.ts'
import { fieldTypes } from './fieldTypes/table.ts'

export type { Writing }

export const isListType = (type: FieldTypeName): boolean => !!fieldTypes[type]?.itemKey

function settable({ type, name }: Attribute) {
  const { read, ...more } = fieldTypes[type] ?? {}
  if (!read) throw badRequest(`“${name}” holds no value that can be set`)
  return { read, ...more }
}

/** What a card keeps once this value is set. */
export function readValue(sent: unknown, writing: Writing): unknown {
  const { read, itemKey } = settable(writing.field)
  return itemKey ? withItems([], sent, writing) : read(sent, writing)
}

/** What a card keeps once one or more items are added to a list. */
export function addValue(sent: unknown, writing: Writing): unknown {
  const { itemKey, isSingle } = settable(writing.field)
  // A list that takes one item starts empty, so adding replaces the old item.
  const held = Array.isArray(writing.held) && !isSingle?.(writing.field) ? (writing.held as unknown[]) : []
  return itemKey ? withItems(held, sent, writing) : readValue(sent, writing)
}

function withItems(held: unknown[], sent: unknown, writing: Writing): unknown[] {
  const { read, itemKey, isItem, isSingle } = settable(writing.field)
  const key = (item: unknown) => itemKey!(item as never)
  const items = Array.isArray(sent) && !isItem?.(sent) ? (sent as unknown[]) : [sent]
  const kept = [...held]
  for (const each of items) {
    // The read step sees the list as built so far, not the one on the card; new files get their
    // ids from it.
    const item = read(each, { ...writing, held: kept })
    // An item with a known key takes over that place: adding [“Late”, “blue”] to a list that
    // starts with [“Late”, “red”] recolours the first item. Otherwise it goes to the end.
    const place = kept.findIndex((other) => key(other) === key(item))
    kept.splice(place < 0 ? kept.length : place, 1, item)
  }
  // If several items are sent for a single-item list, each is checked and the last one wins.
  return isSingle?.(writing.field) ? kept.slice(-1) : kept
}

/** What a card keeps once the named item is taken out of a list. */
export function removeValue(sent: unknown, { field, held }: Writing): unknown {
  const { itemKey } = settable(field)
  if (!itemKey) throw badRequest(`“${field.name}” holds no list`)
  // Of an array only the first element counts, so [“Late”, “red”] names the indicator “Late”.
  const named = Array.isArray(sent) ? (sent as unknown[])[0] : sent
  const key = typeof named === 'object' && named !== null && 'id' in named ? named.id : named
  const items = (held ?? []) as unknown[]
  // Compared as texts, so that “7” finds the id 7.
  const place = items.findIndex((item) => String(itemKey(item as never)) === String(key))
  // toSpliced makes a copy, so the held list stays unchanged.
  return place < 0 ? items : items.toSpliced(place, 1)
}

export function answerValue(type: FieldTypeName, kept: unknown, card: StoredCard): unknown {
  const answer = fieldTypes[type]?.answer
  // The answer functions take their argument apart without checking it, so null and undefined must
  // not reach them.
  return answer && kept !== null && kept !== undefined ? answer(kept as never, card) : kept
}

/** The choices that are the same whoever asks. */
export const choicesIn = (project: StoredProject, field: Attribute): unknown[] =>
  fieldTypes[field.type]?.choices?.(field, project) ?? []
