import type { ProjectTask } from '../../src/services/records.ts'
import { settle } from '../cards/rules/changes.ts'
import { assignable } from '../cards/rules/assignable.ts'
import { copyCard } from '../cards/rules/copies.ts'
import { keepValue } from '../cards/rules/fields.ts'
import { announce, cardRef, record } from '../cards/rules/journal.ts'
import { isInReach } from '../cards/rules/membership.ts'
import { ancestorsOf, descendantsOf, projectOf } from '../cards/rules/tree.ts'
import { db, type StoredCard } from '../db.ts'

const day = 86_400_000
const checkEvery = 15_000

function fallsOn({ recurrence }: ProjectTask, date: Date): boolean {
  if (recurrence === 'daily') return true
  const days = recurrence.match(/\d+/g)!.map(Number)
  return days.includes(recurrence.startsWith('weekly') ? (date.getUTCDay() + 6) % 7 : date.getUTCDate())
}

/** Whether one of its times lies after `since`, up to `until`. */
function isDue(task: ProjectTask, since: number, until: number): boolean {
  const timeOfDay = Date.parse(`1970-01-01T${task.recurring_time || '00:00:00'}Z`)
  for (let time = since - (since % day) + timeOfDay; time <= until; time += day)
    if (time > since && fallsOn(task, new Date(time))) return true
  return false
}

/** Of the people whom the card names since it was made to recur, some may be gone. */
function leaveOutWhoLeft(card: StoredCard): void {
  const present = assignable(projectOf(card)).map(({ id }) => id)
  const isPresent = (id: number) => present.includes(id)
  for (const field of card.attributes.filter(({ type }) => type === 'members'))
    keepValue(card, field, (field.value as number[]).filter(isPresent))
}

function createFrom(task: ProjectTask): void {
  const template = db.cards.need(task.template_id)
  const project = projectOf(template)
  if (project.is_template || [template, ...ancestorsOf(template)].some(({ is_archived }) => is_archived))
    return
  const board = db.cards.need(template.parent_id)
  const groups = db.groups.where(
    (group) => task.groups.includes(group.id) && !group.is_archived && isInReach(group, board),
  )
  const author = { user: db.users.get(template.created_by?.id) ?? db.users.need(project.created_by) }
  const card = copyCard(template, board, groups, author)
  const all = [card, ...descendantsOf(card)]
  for (const created of all) leaveOutWhoLeft(created)
  settle(card)
  record(author, card, { verb: 'CREATE', message: '{actor} created {object}', object: cardRef(card) })
  for (const created of all) announce(author, 'card_created', created)
}

/**
 * From now on recurring cards are created when they are due. Times that pass while the machine sleeps give one card
 * together. Answers how to stop.
 */
export function createCardsWhenDue(): () => void {
  let checked = Date.now()
  const timer = setInterval(() => {
    const since = checked
    checked = Math.max(since, Date.now())
    for (const task of db.recurringCards.where((one) => isDue(one, since, checked))) {
      // Nobody waits for an answer here: one schedule that fails must not end the server.
      try {
        createFrom(task)
      } catch (error) {
        console.error(`The recurring card ${task.id} could not be created`, error)
      }
    }
  }, checkEvery)
  return () => clearInterval(timer)
}
