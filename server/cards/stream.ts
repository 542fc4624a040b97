/*
 * Serves the stream of a card, in which activities, comments and logs lie together in `db.stream`
 * and are told apart by `stream_type`. A request first finds its card, and the item if it names
 * one; writing ones then check the right, change the stored records in place and announce the
 * result to listeners. Adding or deleting an entry also settles the card. Comments are quoted by
 * activities, so editing or deleting one has to reach those as well.
 */
import type {
  Attribute,
  CardComment,
  CardLog,
  FieldValue,
  PermissionAction,
} from '../../src/services/records.ts'
import type { Call } from '../call.ts'
import { db, now, type StoredCard } from '../db.ts'
import { badRequest, forbidden, Refusal } from '../refusal.ts'
import { demand, may } from '../rights.ts'
import { openRoute, route } from '../routes.ts'
import { userRef } from '../user/users.ts'
import { cardOf } from './access.ts'
import { settle } from './rules/changes.ts'
import { createField, removeField } from './rules/definitions.ts'
import { answerValue, readValue } from './rules/fieldValues.ts'
import {
  addComment,
  addToStream,
  announce,
  type Author,
  cardRef,
  commentRef,
  isInJournal,
  record,
  recordMention,
  recordNaming,
  streamFor,
} from './rules/journal.ts'
import { addedIn, mentionedIn } from './rules/mentions.ts'
import { projectOf } from './rules/tree.ts'

/** All that happened on a card: activities, comments and logs, the oldest first. Of mentions, only one's own. */
openRoute('card_stream.list_stream', 'GET', (call) => {
  const card = cardOf(call)
  const own = db.notifications.where(({ user_id }) => user_id === call.user?.id)
  // Activities that the reader was notified of are shown even if they are not in the journal.
  // Comments and logs pass the filter below in any case.
  const told = new Set(own.map(({ activity_id }) => activity_id))
  return db.stream
    .where((item) => item.card_id === card.id)
    .filter((item) => told.has(item.id) || item.stream_type !== 'activity' || isInJournal(item))
    .sort((a, b) => Number(a.date) - Number(b.date))
    .map(streamFor(call.user))
})

type Comment = CardComment & { id: number }

const commentIn = (call: Call, card: StoredCard): Comment => {
  const item = db.stream.get(call.number('comment_id'))
  // A comment of another card counts as missing, because callers such as the pinning routes check
  // rights on the project of the card in the call.
  if (item?.stream_type !== 'comment' || item.card_id !== card.id)
    throw new Refusal(404, 'There is no such comment')
  return item
}

/** These quote the comment, in journals and inboxes. */
const activitiesAbout = ({ id }: Comment) =>
  db.stream
    .all()
    .filter((item) => item.stream_type === 'activity')
    .filter(({ object }) => typeof object === 'object' && object?.type === 'CardComment' && object.id === id)

/**
 * Notifications refer to the item by its id, so they go along with it and no inbox points at
 * something deleted.
 */
function forget(id: number): void {
  db.stream.delete(id)
  db.notifications.deleteWhere(({ activity_id }) => activity_id === id)
}

/**
 * The right to comment is checked by the route below and not here, so any other caller has to see
 * to that itself. The comment is stored first because the activity refers to it.
 */
export function postComment(
  card: StoredCard,
  message: string,
  showInRequest: boolean,
  author: Author,
): Comment {
  if (!message.trim()) throw badRequest('The comment is empty')
  const comment = addComment(author, card, message, { show_in_request: showInRequest })
  settle(card)
  const happening = {
    verb: 'CREATE',
    message: '{actor} commented on {target}',
    object: commentRef(comment),
    target: cardRef(card),
  }
  recordNaming(author, card, happening, mentionedIn(message, projectOf(card)))
  // Strangers may listen, too.
  const told = projectOf(card).is_public ? streamFor(null)(comment) : comment
  announce(author, 'card_comment_posted', card, told)
  return comment
}

route('card_stream.post_comment', 'POST', (call) => {
  const card = cardOf(call)
  demand(call.user, projectOf(card), 'card_comment', 'CREATE')
  return postComment(card, call.text('message'), call.flag('show_in_request'), call)
})

/**
 * In seconds, as `now()` and the dates of stream items are.
 */
const TWO_HOURS = 2 * 60 * 60

/** Moderators may always change entries; everybody else their own, comments only for two hours. */
function demandEntry(
  call: Call,
  kind: 'card_comment' | 'card_log',
  item: Comment | Log,
  right: PermissionAction,
) {
  const project = projectOf(db.cards.need(item.card_id))
  if (may(call.user, project, kind, right)) return
  const isOwn = item.user.id === call.user.id
  // Deleting one's own entry has no time limit but needs a right of its own, while editing one's
  // own needs no further right but is bound to the time limit.
  if (isOwn && right === 'DELETE' && may(call.user, project, kind, 'DELETE_MINE')) return
  if (isOwn && right === 'EDIT') {
    // The limit itself is already too late: a comment of 10:00:00 can be changed up to 11:59:59,
    // and at 12:00:00 the difference is 7200 and no longer below the limit.
    if (now() - Number(item.date) < TWO_HOURS) return
    throw forbidden('A comment can be changed for two hours')
  }
  throw forbidden()
}

route('card_stream.get_comment', 'GET', (call) => streamFor(call.user)(commentIn(call, cardOf(call))))

route('card_stream.edit_comment', 'PUT', (call) => {
  const card = cardOf(call)
  const comment = commentIn(call, card)
  demandEntry(call, 'card_comment', comment, 'EDIT')
  if (!call.text('message').trim()) throw badRequest('The comment is empty')
  const project = projectOf(card)
  // Has to run before the message is overwritten, as it compares the new text with the old one to
  // find who is newly named. People named before are not told again.
  const named = addedIn(call.text('message'), comment.message, project)
  comment.message = call.text('message')
  for (const activity of activitiesAbout(comment)) {
    // A workspace that the card has left goes on quoting what was said there.
    if (activity.project_id === project.id) activity.object = commentRef(comment)
  }
  recordMention(call, card, commentRef(comment), named)
  announce(call, 'card_comment_edited', card)
  return comment
})

route('card_stream.delete_comment', 'DELETE', (call) => {
  const card = cardOf(call)
  const comment = commentIn(call, card)
  demandEntry(call, 'card_comment', comment, 'DELETE')
  // The list is complete before the first item is deleted, so the search for activities still sees
  // the whole stream.
  for (const { id } of [comment, ...activitiesAbout(comment)]) forget(Number(id))
  card.nb_comments--
  settle(card)
  announce(call, 'card_comment_deleted', card)
})

/** A card has one pinned comment at most. */
function pin(card: StoredCard, pinned: Comment | null): void {
  // Goes through all comments of the card, so pinning one unpins the others and `null` unpins
  // every one. They are compared by identity, so `pinned` must be the stored object itself, as
  // `commentIn` returns it.
  for (const item of db.stream.where(({ card_id }) => card_id === card.id)) {
    if (item.stream_type === 'comment') item.is_pinned = item === pinned
  }
}

route('card_stream.pin_comment', 'POST', (call) => {
  const card = cardOf(call)
  // Asks for the general right to edit comments; having written the comment is not enough here.
  demand(call.user, projectOf(card), 'card_comment', 'EDIT')
  const comment = commentIn(call, card)
  pin(card, comment)
  announce(call, 'card_comment_pinned', card)
  return comment
})

route('card_stream.unpin_comment', 'DELETE', (call) => {
  const card = cardOf(call)
  demand(call.user, projectOf(card), 'card_comment', 'EDIT')
  pin(card, null)
  announce(call, 'card_comment_unpinned', card)
})

type Log = CardLog & { id: number }

/**
 * One entry of a log as sent: a value for a field of the category, the definition of a new field,
 * or the order to delete one.
 */
interface SentValue extends Partial<Attribute> {
  value?: unknown
  delete?: boolean
}

/** Besides values, a log may bring new fields for its category, or take some away. */
route('card_stream.add_log', 'POST', (call) => {
  const card = cardOf(call)
  const project = projectOf(card)
  demand(call.user, project, 'card_log', 'CREATE')
  const type = db.logTypes.need(call.number('type'))
  if (!type.used_by.includes(project.id)) throw badRequest(`“${type.name}” is not used in this workspace`)
  const sent = call.list('attributes') as SentValue[]
  // Such entries alter the category for all projects that use it, so the right to create logs does
  // not suffice.
  if (sent.some((entry) => entry.delete || entry.id === undefined)) {
    demand(call.user, project, 'card_log_type', 'EDIT', type.id)
  }

  const home = { owner: type.owner ?? project.owner, projects: [project], user: call.user }
  const values: FieldValue[] = []
  for (const entry of sent) {
    const known = type.attributes.find(({ id }) => id === entry.id)
    if (entry.delete) {
      if (known) removeField(known, type.attributes)
      continue
    }
    const field = known ?? createField(entry, type.attributes, home)
    if (entry.position !== undefined) field.position = entry.position
    // An empty value is not stored, but a new field or position from the same entry stays in
    // effect. Zero and `false` are values and are kept.
    if (entry.value === undefined || entry.value === null || entry.value === '') continue
    const value = readValue(entry.value, { card, field, user: call.user, held: null })
    // The log keeps its own copy of the field's name and type, so it does not depend on the
    // category still having that field.
    values.push({
      id: field.id,
      name: field.name,
      type: field.type,
      value: answerValue(field.type, value, card),
    })
  }
  // A given date is read as UTC: `2027-03-05 10:30:00` becomes `2027-03-05T10:30:00Z`, stored as
  // 1804242600 seconds. Without one, the log is dated now.
  const date = call.optionalText('date')
  const log = addToStream<CardLog>({
    stream_type: 'log',
    date: date ? Date.parse(`${date.replace(' ', 'T')}Z`) / 1000 : now(),
    project_id: project.id,
    card_id: card.id,
    user: userRef(call.user),
    type_id: type.id,
    attributes: values,
  })
  settle(card)
  record(call, card, {
    verb: 'CREATE',
    message: '{actor} logged {object} on {target}',
    object: { type: 'CardLog', id: log.id, value: type.name },
    target: cardRef(card),
  })
  announce(call, 'card_updated', card, 'logs')
  // Fields may have been added or removed above, so a caller can ask for the category as it is now
  // along with the log.
  return call.flag('return_log_type') ? { log, type } : log
})

route('card_stream.delete_log', 'DELETE', (call) => {
  const card = cardOf(call)
  const log = db.stream.get(call.number('log_id'))
  // The id must belong to a log of this very card; comments, activities and logs of other cards
  // are answered as missing.
  if (log?.stream_type !== 'log' || log.card_id !== card.id) throw new Refusal(404, 'There is no such log')
  demandEntry(call, 'card_log', log, 'DELETE')
  db.stream.delete(log.id)
  settle(card)
  announce(call, 'card_updated', card, 'logs')
})
