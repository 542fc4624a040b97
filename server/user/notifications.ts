import type { Activity } from '../../src/services/records.ts'
import type { Call } from '../call.ts'
import { streamFor } from '../cards/rules/journal.ts'
import { db, type StoredUser } from '../db.ts'
import { openProjects } from '../projects/answers.ts'
import { route } from '../routes.ts'

const PAGE_SIZE = 20

const notificationsOf = ({ id }: StoredUser) => db.notifications.where(({ user_id }) => user_id === id)
const activityOf = ({ activity_id }: { activity_id: number }) => db.stream.need(activity_id) as Activity

const commentIdOf = ({ object }: Activity) =>
  typeof object === 'object' && object?.type === 'CardComment' ? object.id : undefined

/** A comment that mentions people is written down twice: for them, perhaps only at an edit, and for everybody else. */
function isWordedFor(user: StoredUser): (activity: Activity) => boolean {
  const mentions = notificationsOf(user)
    .map(activityOf)
    .filter(({ verb }) => verb === 'MENTION')
  const comments = new Set<unknown>(mentions.flatMap((mention) => commentIdOf(mention) ?? []))
  return (activity) =>
    activity.verb === 'MENTION' ? mentions.includes(activity) : !comments.has(commentIdOf(activity))
}

/** Whether an activity is worded for the caller, of a card that they may open, and of the organisation that they name. */
function inSightOf(call: Call): (activity: Activity) => boolean {
  const orgId = call.optionalNumber('org_id')
  const projects = new Set<unknown>(openProjects(call.user).map(({ id }) => id))
  const isWorded = isWordedFor(call.user)
  return (activity) => {
    const { project_id, card_id, org_id } = activity
    // The card may have moved to another workspace since.
    const places = [project_id, db.cards.get(card_id)?.project_id ?? project_id]
    return (
      places.every((id) => projects.has(id)) && (orgId === null || org_id === orgId) && isWorded(activity)
    )
  }
}

function unreadOf(call: Call) {
  const isInSight = inSightOf(call)
  return notificationsOf(call.user)
    .filter(({ is_read }) => !is_read)
    .map((notification) => ({ notification, activity: activityOf(notification) }))
    .filter(({ activity }) => isInSight(activity))
}

route('user.list_notifications', 'GET', (call) => {
  const activities = unreadOf(call).map(({ activity }) => streamFor(call.user)(activity))
  return call.flag('ids_only') ? activities.map(({ id }) => id) : activities
})

/** Marks as read: the named activities, those of a project or team, or everything. */
route('user.clear_notifications', 'DELETE', (call) => {
  const ids = [...call.ids('activity_id'), ...call.ids('activity_ids')]
  const projectId = call.optionalNumber('project_id')
  for (const { notification, activity } of unreadOf(call)) {
    notification.is_read =
      (projectId === null || activity.project_id === projectId) &&
      (ids.length === 0 || ids.includes(Number(activity.id)))
  }
})

const isNewComment = (activity: Activity): boolean =>
  activity.verb === 'CREATE' && commentIdOf(activity) !== undefined

/**
 * What the person was notified of, what others did on the cards that they follow, and their own comments on the cards
 * of either; the newest first.
 */
function feedOf(call: Call): Activity[] {
  const { user } = call
  const isTheirs = ({ user_id }: { user_id: number }) => user_id === user.id
  const notified = new Set<unknown>(notificationsOf(user).map(({ activity_id }) => activity_id))
  const followed = new Set<unknown>(db.cardSubscriptions.where(isTheirs).map(({ card_id }) => card_id))
  const isOwn = ({ actor }: Activity) => typeof actor === 'object' && actor?.id === user.id
  const isNews = (activity: Activity) =>
    notified.has(activity.id) || (followed.has(activity.card_id) && !isOwn(activity))
  const inSight = db.stream
    .all()
    .filter((item) => item.stream_type === 'activity')
    .filter(inSightOf(call))
  const cardsWithNews = new Set(inSight.filter(isNews).map(({ card_id }) => card_id))
  const isAnswer = (activity: Activity) =>
    isOwn(activity) && isNewComment(activity) && cardsWithNews.has(activity.card_id)
  return inSight
    .filter((activity) => isNews(activity) || isAnswer(activity))
    .sort((a, b) => Number(b.date) - Number(a.date) || b.id - a.id)
    .map(streamFor(user))
}

/** The end is a page without activities. */
route('user.get_inbox_feed', 'GET', (call) => {
  const first = ((call.optionalNumber('page') ?? 1) - 1) * PAGE_SIZE
  const activities = feedOf(call).slice(first, first + PAGE_SIZE)
  const projects = new Map(openProjects(call.user).map((project) => [project.id, project]))
  const cards = activities.flatMap(({ card_id }) => {
    const card = db.cards.get(card_id)
    const project = card && projects.get(card.project_id)
    if (!card || !project) return []
    const { id, ref, title, project_id } = card
    const place = { project_id, project_slug: project.slug, project_title: project.title }
    return [[id, { id, ref, title, ...place }]]
  })
  return { activities, cards: Object.fromEntries(cards) as object }
})
