import type { Activity } from '../../src/services/records.ts'
import type { Call } from '../call.ts'
import { db } from '../db.ts'
import { route } from '../routes.ts'
import { openProjects } from '../projects/answers.ts'

function unreadOf(call: Call): { id: number; activity: Activity }[] {
  const wanted = call.optionalNumber('org_id')
  return db.notifications
    .where(({ user_id }) => user_id === call.user.id)
    .map(({ id, activity_id }) => ({ id, activity: db.stream.need(activity_id) as Activity }))
    .filter(({ activity }) => wanted === null || activity.org_id === wanted)
}

route('user.list_notifications', 'GET', (call) => {
  const activities = unreadOf(call).map(({ activity }) => activity)
  return call.flag('ids_only') ? activities.map(({ id }) => id) : activities
})

/** Marks as read: the named activities, those of a project or team, or everything. */
route('user.clear_notifications', 'DELETE', (call) => {
  const ids = [...call.ids('activity_id'), ...call.ids('activity_ids')]
  const projectId = call.optionalNumber('project_id')
  for (const { id, activity } of unreadOf(call)) {
    const isMeant =
      (projectId === null || activity.project_id === projectId) &&
      (ids.length === 0 || ids.includes(Number(activity.id)))
    if (isMeant) db.notifications.delete(id)
  }
})

/** What others did on cards that the person follows, the newest first; the end is a page without activities. */
route('user.get_inbox_feed', 'GET', (call) => {
  const { user } = call
  const orgId = call.optionalNumber('org_id')
  const projects = new Map(openProjects(user).map((project) => [project.id, project]))
  const followed = new Set<unknown>(
    db.cardSubscriptions.where(({ user_id }) => user_id === user.id).map(({ card_id }) => card_id),
  )
  const activities = db.stream
    .where(
      (item) =>
        item.stream_type === 'activity' &&
        followed.has(item.card_id) &&
        projects.has(item.project_id) &&
        (orgId === null || item.org_id === orgId) &&
        !(typeof item.actor === 'object' && item.actor?.id === user.id),
    )
    .sort((a, b) => Number(b.date) - Number(a.date) || b.id - a.id)
  const size = 20
  const first = ((call.optionalNumber('page') ?? 1) - 1) * size
  const shown = activities.slice(first, first + size)
  const cards = shown.flatMap(({ card_id }) => {
    const card = db.cards.get(card_id)
    const project = card && projects.get(card.project_id)
    if (!card || !project) return []
    const { id, ref, title, project_id } = card
    const place = { project_id, project_slug: project.slug, project_title: project.title }
    return [[id, { id, ref, title, ...place }]]
  })
  return { activities: shown, cards: Object.fromEntries(cards) as object }
})
