/*
 * Decides what a card keeps when a value is written, and what readers get back. A table gives each
 * field type its rules; `readValue`, `addValue` and `removeValue` look them up and return the new
 * value without storing it, so the caller has to put it on the card. List types run through
 * `withItems`, which reads item by item and lets a new item replace the one with the same key.
 * `answerValue` goes the other way and turns kept ids into people, cards and files as they are
 * now.
 */
import type { Attribute, FieldTypeName, StoredFile } from '../../../src/services/records.ts'
import { db, type StoredCard, type StoredUser } from '../../db.ts'
import { badRequest } from '../../refusal.ts'
import { canOpenProject } from '../../rights.ts'
import { userRef } from '../../user/users.ts'
import { readMoment } from '../../vql/values.ts'
import { fileAnswer } from '../../files/answers.ts'
import { remoteAnswer, remoteChoices } from './remote.ts'
import { projectOf } from './tree.ts'

export interface Writing {
  card: StoredCard
  field: Attribute
  user: StoredUser
  /** What the card holds now. */
  held: unknown
}

/**
 * How the values of a field type are written, kept and answered. Lists are kept as their items; people, cards and
 * files as ids, so that a new name shows everywhere.
 */
interface FieldType {
  /** What is kept of a value that was sent; refuses what the field cannot hold. */
  read: (sent: unknown, writing: Writing) => unknown
  /** The kept value as readers see it. */
  answer?: (kept: never, card: StoredCard) => unknown
  /** Set on list types: what tells one item from another. An item with the same key takes the other's place. */
  itemKey?: (item: never) => unknown
}

const text: FieldType = {
  read(sent) {
    // Numbers are accepted too and kept as text: 42 becomes “42”.
    if (typeof sent !== 'string' && typeof sent !== 'number') throw badRequest('A text is needed')
    return String(sent)
  },
}

function oneOf(sent: unknown, possible: readonly unknown[]): unknown {
  if (!possible.includes(sent)) throw badRequest(`“${String(sent)}” is not among the choices`)
  return sent
}

/**
 * Takes 5, “5” or an object with the id 5. It proves only that the number is whole: null and an
 * empty text become 0, so callers must look the id up themselves.
 */
const idOf = (sent: unknown): number => {
  const id = Number(typeof sent === 'object' && sent !== null && 'id' in sent ? sent.id : sent)
  if (!Number.isInteger(id)) throw badRequest('An id is needed')
  return id
}

/** Only a card that the person can read: everybody who sees the value sees its title. */
function linkedCard(sent: unknown, { card, user }: Writing): number {
  const id = idOf(sent)
  const linked = db.cards.get(id)
  // A missing card and one that the person may not open get the same refusal, so the answer does
  // not reveal which it was.
  if (!linked || !canOpenProject(user, projectOf(linked))) throw badRequest('This card does not exist')
  if (id === card.id) throw badRequest('A card cannot be linked with itself')
  return id
}

/**
 * “Bug” alone becomes [“Bug”, null], and [“Bug”, “red”] stays as it is. Parts after the second are
 * kept unchanged.
 */
const pair = (sent: unknown): unknown[] => {
  const [first, ...rest] = Array.isArray(sent) ? (sent as unknown[]) : [sent]
  if (typeof first !== 'string' || !first.trim()) throw badRequest('A text is needed')
  return [first, rest[0] ?? null, ...rest.slice(1)]
}

const first = (item: unknown[]) => item[0]
const itself = (item: unknown) => item
/**
 * Choices are answered as pairs, here with the value on both sides: “Low” becomes [“Low”, “Low”].
 */
const asPairs = (kept: unknown[]) => kept.map((value) => [value, value])

export const choicesOf = (field: Attribute): string[] =>
  field.is_from_integration
    ? ['Open', 'Merged', 'Closed']
    : ((field.options?.items as string[] | undefined) ?? [])

export const sizes = ['S', 'M', 'L', 'XL']

/**
 * A type without an entry, such as `formula` or `group_type`, cannot be written through here:
 * `typeOf` refuses it, while `answerValue` passes its value on unchanged.
 */
const types: Partial<Record<FieldTypeName, FieldType>> = {
  text,
  email: text,
  phone: text,
  skype_username: text,
  location: text,
  encrypted_text: text,
  content: text,
  url: {
    read(sent, writing) {
      if (Array.isArray(sent)) return sent.map((part) => text.read(part, writing))
      const words = text.read(sent, writing) as string
      // Label and address arrive as one text.
      const [, label, address] = /^(.*\S)\s+(\S+:\S+)$/.exec(words) ?? []
      // “My page app:home” becomes [“My page”, “app:home”]. Without a label in front, “app:home”
      // stays a plain text.
      return label ? [label, address] : words
    },
  },
  number: {
    read(sent) {
      // A blank text is not converted, since `Number` would turn it into 0; it stays a text and is
      // refused below.
      const number = typeof sent === 'string' && sent.trim() ? Number(sent) : sent
      if (typeof number !== 'number' || !Number.isFinite(number)) throw badRequest('A number is needed')
      return number
    },
  },
  time: {
    read(sent) {
      // Hours have no upper limit, minutes and seconds do: 100:30 and 1:30:15 pass, 1:75 does not.
      if (typeof sent !== 'string' || !/^\d+(:[0-5]\d){1,2}$/.test(sent)) {
        throw badRequest('A time such as 1:30 is needed')
      }
      return sent
    },
  },
  bool: {
    read(sent) {
      if (typeof sent !== 'boolean') throw badRequest('Yes or no is needed')
      return sent
    },
  },
  date: {
    read(sent) {
      // A plain text stands for the end and is kept as a text. An object needs an end too, while
      // its start may be missing and is then kept as null.
      const { start = null, end } = (typeof sent === 'string' ? { end: sent } : (sent ?? {})) as {
        start?: unknown
        end?: unknown
      }
      if (!readMoment(end) || (start !== null && !readMoment(start))) throw badRequest('A date is needed')
      return typeof sent === 'string' ? sent : { start, end }
    },
  },
  choice: { read: (sent, { field }) => oneOf(sent, choicesOf(field)), answer: asPairs, itemKey: itself },
  remote_choice: {
    read: (sent) => oneOf(sent, remoteChoices.map(first)),
    // Answered in the order of `remoteChoices`, not in the order in which they were chosen.
    answer: (kept: unknown[]) => remoteChoices.filter(([value]) => kept.includes(value)),
    itemKey: itself,
  },
  size: { read: (sent) => oneOf(sent, sizes) },
  card: {
    read: linkedCard,
    answer: (id: number) => [id, db.cards.get(id)?.title ?? ''],
  },
  members: {
    read(sent) {
      const id = idOf(sent)
      if (!db.users.get(id)) throw badRequest('This person does not exist')
      return id
    },
    // People who no longer exist drop out of the answer, though their ids stay on the card.
    answer: (ids: number[]) => ids.flatMap((id) => db.users.get(id) ?? []).map(userRef),
    itemKey: itself,
  },
  relationships: {
    read: linkedCard,
    answer: (ids: number[]) =>
      ids
        .flatMap((id) => db.cards.get(id) ?? [])
        .map(({ id, ref, title, project_id, state, finished, is_archived }) => ({
          id,
          ref,
          title,
          project_id,
          project_slug: db.projects.get(project_id)?.slug,
          state,
          finished,
          is_archived,
        })),
    itemKey: itself,
  },
  files: {
    read(sent, { held, user }) {
      if (typeof sent === 'object' && sent !== null && 'url' in sent) {
        const { name, url, mimetype, external } = sent as Partial<StoredFile>
        if (typeof url !== 'string' || !/^https?:/.test(url))
          throw badRequest('The address of a file is needed')
        // Files kept elsewhere have no number of their own.
        const id = Math.min(0, ...((held ?? []) as (number | StoredFile)[]).map((file) => idOf(file))) - 1
        // Such files count downwards, so they never meet the ids of stored files: beside 12 and -1
        // the next is -2, and in an empty list the first is -1. Several in one request get
        // different ids because `withItems` passes the growing list as `held`.
        return {
          id,
          name: name || url.split('/').pop()!,
          url,
          mimetype: mimetype ?? null,
          ...(external && { external }),
        }
      }
      const id = idOf(sent)
      const project = db.projects.get(db.files.get(id)?.project_id)
      // Who sees the value can open the file.
      if (id > 0 && !(project && canOpenProject(user, project))) throw badRequest('This file does not exist')
      return id
    },
    answer: (files: (number | StoredFile)[]) =>
      files.flatMap((file) => {
        // A number is a stored file and is left out once that is gone; an object is a file kept
        // elsewhere and is answered as it is.
        const stored = typeof file === 'number' ? db.files.get(file) : null
        return stored ? fileAnswer(stored) : typeof file === 'number' ? [] : file
      }),
    itemKey: idOf,
  },
  indicators: { read: pair, itemKey: first },
  labels: { read: pair, itemKey: first },
  likes: {
    read(sent, { user, held }) {
      // Only the sign counts, so 5 is the same as 1. The person is taken out of both lists first:
      // a like after a dislike moves the vote, and 0 withdraws it.
      const vote = Number(sent)
      if (!Number.isFinite(vote)) throw badRequest('A vote is 1, -1 or 0')
      const { likes, dislikes } = (held ?? { likes: [], dislikes: [] }) as Votes
      const others = (ids: number[]) => ids.filter((id) => id !== user.id)
      return {
        likes: vote > 0 ? [...others(likes), user.id] : others(likes),
        dislikes: vote < 0 ? [...others(dislikes), user.id] : others(dislikes),
      }
    },
    // Three likes and one dislike give a total of 4 and 2 points.
    answer: ({ likes, dislikes }: Votes) => ({
      total: likes.length + dislikes.length,
      points: likes.length - dislikes.length,
      likes: likes.flatMap((id) => db.users.get(id) ?? []).map(userRef),
      dislikes: dislikes.flatMap((id) => db.users.get(id) ?? []).map(userRef),
    }),
  },
  remote_action_btn: { read: (_sent, { field }) => remoteAnswer(field) },
}

interface Votes {
  likes: number[]
  dislikes: number[]
}

export const isListType = (type: FieldTypeName): boolean => !!types[type]?.itemKey

function typeOf({ type, name }: Attribute): FieldType {
  const found = types[type]
  if (!found) throw badRequest(`“${name}” holds no value that can be set`)
  return found
}

/** What a card keeps once this value is set. */
export function readValue(sent: unknown, writing: Writing): unknown {
  const { read, itemKey } = typeOf(writing.field)
  // Starting from an empty list makes what was sent replace the held items instead of joining
  // them.
  return itemKey ? withItems([], sent, writing) : read(sent, writing)
}

/** What a card keeps once one or more items are added to a list. */
export function addValue(sent: unknown, writing: Writing): unknown {
  // A single choice forgets what it held, so the added one takes over. For types that are no
  // lists, adding is the same as setting.
  const held =
    Array.isArray(writing.held) && !isSingleChoice(writing.field) ? (writing.held as unknown[]) : []
  return isListType(writing.field.type) ? withItems(held, sent, writing) : readValue(sent, writing)
}

const isSingleChoice = ({ type, options }: Attribute) =>
  (type === 'choice' || type === 'remote_choice') && !options?.multi

/** Markers are sent as [text, colour], which is one item and no list. */
const isMarker = ({ type }: Attribute, sent: unknown) =>
  (type === 'indicators' || type === 'labels') && typeof (sent as unknown[])[0] === 'string'

function withItems(held: unknown[], sent: unknown, writing: Writing): unknown[] {
  const { field } = writing
  const { read, itemKey } = typeOf(field)
  const key = (item: unknown) => itemKey!(item as never)
  // [“Bug”, “red”] is one label, but [[“Bug”, “red”], [“UI”, null]] is two. For other list types
  // an array is a list of items.
  const items = Array.isArray(sent) && !isMarker(field, sent) ? (sent as unknown[]) : [sent]
  // A copy, so the value on the card stays untouched if a later item is refused.
  const kept = [...held]
  for (const each of items) {
    const item = read(each, { ...writing, held: kept })
    // With [“Bug”, “red”] held, [“Bug”, “blue”] takes its place in the list. An item with a new
    // key goes to the end.
    const place = kept.findIndex((other) => key(other) === key(item))
    kept.splice(place < 0 ? kept.length : place, 1, item)
  }
  // When several are sent for a single choice, the last one counts.
  return isSingleChoice(field) ? kept.slice(-1) : kept
}

/** What a card keeps once the named item is taken out of a list. */
export function removeValue(sent: unknown, { field, held }: Writing): unknown {
  const { itemKey } = typeOf(field)
  if (!itemKey) throw badRequest(`“${field.name}” holds no list`)
  // Of an array only the first element counts: for a label that is its text, and for a list of ids
  // just one item is taken out.
  const named = Array.isArray(sent) ? (sent as unknown[])[0] : sent
  const key = typeof named === 'object' && named !== null && 'id' in named ? named.id : named
  const items = (held ?? []) as unknown[]
  // Compared as texts, so an id sent as “5” finds the kept 5. If nothing matches, the list comes
  // back unchanged.
  const place = items.findIndex((item) => String(itemKey(item as never)) === String(key))
  return place < 0 ? items : items.toSpliced(place, 1)
}

export function answerValue(type: FieldTypeName, kept: unknown, card: StoredCard): unknown {
  const answer = types[type]?.answer
  // Null and undefined skip the answer function, which may therefore rely on a value being there.
  return answer && kept !== null && kept !== undefined ? answer(kept as never, card) : kept
}
