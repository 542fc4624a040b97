/*
 * Defines the field types that point at cards, people and files, and the votes, which hold the ids
 * of people. On writing, read reduces what was sent to an id and refuses targets that don't exist
 * or that the writer may not open. On answering, the ids are looked up again, so the reader gets
 * current titles and names. Entries of the lists whose record has gone are left out of the answer
 * but stay in the kept value.
 */
import type { StoredFile } from '../../../../src/services/records.ts'
import { db } from '../../../db.ts'
import { fileAnswer } from '../../../files/answers.ts'
import { badRequest } from '../../../refusal.ts'
import { canOpenProject } from '../../../rights.ts'
import { userRef } from '../../../user/users.ts'
import { assignable } from '../assignable.ts'
import { projectOf } from '../tree.ts'
import type { FieldType, Writing } from './fieldType.ts'
import { search } from './options.ts'

/**
 * Takes 7, “7” or a record such as {id: 7}, so an answered item can be sent back as it is. For
 * files it is also the itemKey, because their list mixes numbers and records.
 */
const idOf = (sent: unknown): number => {
  const id = Number(typeof sent === 'object' && sent !== null && 'id' in sent ? sent.id : sent)
  if (!Number.isInteger(id)) throw badRequest('An id is needed')
  return id
}

const itself = (item: unknown) => item

/** Only a card that the person can read: everybody who sees the value sees its title. */
function linkedCard(sent: unknown, { card, user }: Writing): number {
  const id = idOf(sent)
  const linked = db.cards.get(id)
  // A card that is missing and one that the person may not open get the same refusal, so the reply
  // doesn't tell which it was.
  if (!linked || !canOpenProject(user, projectOf(linked))) throw badRequest('This card does not exist')
  if (id === card.id) throw badRequest('A card cannot be linked with itself')
  return id
}

export const card: FieldType = {
  options: [search('Search query', true)],
  groupable: true,
  read: linkedCard,
  // Without an itemKey this type keeps a single id, not a list. If the card has gone, the id is
  // still answered, with an empty title.
  answer: (id: number) => [id, db.cards.get(id)?.title ?? ''],
  fromCell: (text, { cardTitled }) => cardTitled(text),
  labels: ([, title]: [number, string]) => [title],
}

export const relationships: FieldType = {
  options: [search('Only cards matching')],
  read: linkedCard,
  // The empty array makes flatMap skip ids without a card, so the answer can be shorter than the
  // kept list.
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
  fromCell: (_text, { items, cardTitled }) => items.map(cardTitled),
}

export const members: FieldType = {
  groupable: true,
  read(sent) {
    const id = idOf(sent)
    if (!db.users.get(id)) throw badRequest('This person does not exist')
    return id
  },
  answer: (ids: number[]) => ids.flatMap((id) => db.users.get(id) ?? []).map(userRef),
  itemKey: itself,
  choices: (_field, project) => assignable(project),
  fromCell: (_text, { items, personNamed }) => items.map(personNamed),
}

export const files: FieldType = {
  read(sent, { held, user }) {
    if (typeof sent === 'object' && sent !== null && 'url' in sent) {
      const { name, url, mimetype, external } = sent as Partial<StoredFile>
      if (typeof url !== 'string' || !/^https?:/.test(url))
        throw badRequest('The address of a file is needed')
      // Files kept elsewhere have no number of their own.
      const id = Math.min(0, ...((held ?? []) as (number | StoredFile)[]).map((file) => idOf(file))) - 1
      // The new id is one below the lowest held, and below 0 in any case: with 12, -1 and -2 held
      // it is -3, with nothing held -1. Negative ids can't collide with those of stored files.
      // When several addresses are sent at once, held must include those read just before, or they
      // would share an id and replace each other.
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
      // A number is a stored file and is looked up; a record describes a file kept elsewhere and
      // is answered as it stands.
      const stored = typeof file === 'number' ? db.files.get(file) : null
      return stored ? fileAnswer(stored) : typeof file === 'number' ? [] : file
    }),
  itemKey: idOf,
  fromCell: (_text, { items }) => items.map((url) => ({ url })),
}

interface Votes {
  likes: number[]
  dislikes: number[]
}

export const likes: FieldType = {
  read(sent, { user, held }) {
    const vote = Number(sent)
    if (!Number.isFinite(vote)) throw badRequest('A vote is 1, -1 or 0')
    const { likes, dislikes } = (held ?? { likes: [], dislikes: [] }) as Votes
    const others = (ids: number[]) => ids.filter((id) => id !== user.id)
    // The person is first taken out of both lists, so nobody counts twice or on both sides; 0 just
    // withdraws the vote. With likes 3 and 5 and dislikes 8, a vote of 1 by person 8 gives likes
    // 3, 5, 8 and no dislikes. Only the sign matters: 5 counts as 1.
    return {
      likes: vote > 0 ? [...others(likes), user.id] : others(likes),
      dislikes: vote < 0 ? [...others(dislikes), user.id] : others(dislikes),
    }
  },
  // Four likes and one dislike give a total of 5 and 3 points. Both count ids, so votes of people
  // who have gone still weigh in although the lists omit them.
  answer: ({ likes, dislikes }: Votes) => ({
    total: likes.length + dislikes.length,
    points: likes.length - dislikes.length,
    likes: likes.flatMap((id) => db.users.get(id) ?? []).map(userRef),
    dislikes: dislikes.flatMap((id) => db.users.get(id) ?? []).map(userRef),
  }),
  labels: ({ points }: { points: number }) => [String(points)],
}
