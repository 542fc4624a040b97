import type {
  Activity,
  ActivityRef,
  CardComment,
  StreamItem,
  UserRef,
} from '../../../src/services/records.ts'
import {
  db,
  now,
  type StoredCard,
  type StoredGroup,
  type StoredProject,
  type StoredStreamItem,
  type StoredUser,
} from '../../db.ts'
import { push } from '../../push.ts'
import { canOpenProject, isInsider } from '../../rights.ts'
import { userRef } from '../../user/users.ts'
import { projectOf, topCardOf } from './tree.ts'

/** Who makes a change, and from which connection. A `Call` is one. */
export interface Author {
  user: StoredUser
  sid?: string
}

/** Tells the others in the card's project of a change. */
export function announce(author: Author, event: string, card: StoredCard, ...rest: unknown[]): void {
  push.toRoom(projectOf(card), event, [card.id, ...rest], author.sid)
}

export const cardRef = ({ id, title }: StoredCard): ActivityRef => ({ type: 'Card', id, value: title })
export const groupRef = ({ id, title }: StoredGroup): ActivityRef => ({ type: 'CardGroup', id, value: title })
export const commentRef = ({ id, message }: Pick<CardComment, 'id' | 'message'>): ActivityRef => ({
  type: 'CardComment',
  id,
  value: message,
})

export function addToStream<Item extends StreamItem>(item: Omit<Item, 'id'>): Item & { id: number } {
  return db.stream.insert(item) as Item & { id: number }
}

/** Puts a comment on a card without a word to anybody. */
export function addComment(
  { user }: Author,
  card: StoredCard,
  message: string,
  more: Partial<CardComment> = {},
): CardComment & { id: number } {
  card.nb_comments++
  return addToStream<CardComment>({
    stream_type: 'comment',
    date: now(),
    project_id: card.project_id,
    card_id: card.id,
    user: userRef(user),
    message,
    is_pinned: false,
    show_in_request: false,
    ...more,
  })
}

/** Whoever writes through a form without an account bears an address for a name. Strangers don't read it. */
export const authorFor = <Ref extends UserRef | null | undefined>(
  reader: StoredUser | null,
  author: Ref,
  projectId: unknown,
): Ref =>
  author?.id !== 0 || isInsider(reader, db.projects.need(projectId as number))
    ? author
    : { ...author, username: 'anonymous', display_name: 'anonymous' }

export const streamFor =
  (reader: StoredUser | null) =>
  <Item extends StreamItem>(item: Item): Item => {
    const role = item.stream_type === 'activity' ? 'actor' : 'user'
    const written = (item as Partial<Record<'actor' | 'user', UserRef>>)[role]
    const person = db.users.get(written?.id)
    return { ...item, [role]: authorFor(reader, person ? userRef(person) : written, item.project_id) }
  }

type Happening = Pick<Activity, 'verb' | 'message'> &
  Partial<Pick<Activity, 'object' | 'sub_object' | 'origin' | 'target'>>

/** Writes down what somebody did with a card, and notifies its readers: those who follow it, unless others are named. */
export function record(
  { user }: Author,
  card: StoredCard,
  happening: Happening,
  readers: number[] = followersOf(card),
): void {
  const project = projectOf(card)
  project.last_activity_at = now()
  const activity = addToStream<Activity>({
    stream_type: 'activity',
    date: project.last_activity_at,
    project_id: project.id,
    card_id: card.id,
    org_id: project.owner.type === 'org' ? project.owner.id : null,
    actor: userRef(user),
    ...happening,
  })
  for (const reader of readers) {
    if (reader === user.id || !canOpenProject(db.users.get(reader) ?? null, project)) continue
    db.notifications.insert({ user_id: reader, activity_id: activity.id, is_read: false })
    ring(reader)
  }
}

/** Writes down that somebody brought a card to a group or a board. */
export const recordMove = (
  author: Author,
  card: StoredCard,
  target: ActivityRef,
  message = '{actor} moved {object} to {target}',
): void => record(author, card, { verb: 'MOVE', message, object: cardRef(card), target })

/** Writes down a change whose text may name people: they hear of that, and only the other followers of the change. */
export function recordNaming(
  author: Author,
  card: StoredCard,
  happening: Happening,
  named: StoredUser[],
): void {
  const others = followersOf(card).filter((id) => !named.some((user) => user.id === id))
  record(author, card, happening, others)
  recordMention(author, card, happening.object, named)
}

export function recordMention(
  author: Author,
  card: StoredCard,
  object: Activity['object'],
  named: StoredUser[],
): void {
  if (!named.length) return
  const message = '{actor} mentionned you on {target}'
  const readers = named.map(({ id }) => id)
  record(author, card, { verb: 'MENTION', message, object, target: cardRef(card) }, readers)
}

/** A mention is worded for those it names. Everybody's journal has the comment itself. */
export const isInJournal = (item: StoredStreamItem): item is StoredStreamItem & Activity =>
  item.stream_type === 'activity' && item.verb !== 'MENTION'

const ringing = new Set<number>()

/** Once for a request, however many cards it has changed. */
function ring(userId: number): void {
  if (ringing.has(userId)) return
  ringing.add(userId)
  queueMicrotask(() => {
    ringing.delete(userId)
    push.toUser(userId, 'notified')
  })
}

/** What concerns a workspace as a whole stands with its main card, and nobody is notified. */
export function recordInProject(author: Author, project: StoredProject, happening: Happening): void {
  record(author, topCardOf(project), happening, [])
}

export function recordMembership(user: StoredUser, project: StoredProject, verb: 'JOIN' | 'LEFT'): void {
  const message = verb === 'JOIN' ? '{actor} joined {object}' : '{actor} left {object}'
  recordInProject({ user }, project, { verb, message, object: project.title })
}

export function followersOf(card: StoredCard): number[] {
  const groups = card.groups.map(({ id }) => id)
  const followers = [
    ...db.cardSubscriptions.where(({ card_id }) => card_id === card.id),
    ...db.groupSubscriptions.where(
      ({ group_id, notify_card_changes }) => notify_card_changes && groups.includes(group_id),
    ),
  ]
  return [...new Set(followers.map(({ user_id }) => user_id))]
}
