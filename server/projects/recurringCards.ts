/*
 * Keeps the schedules by which cards recur in a project: lists, creates, changes and removes them.
 * A schedule consists of a task record and a hidden template card, which are created and removed
 * together. Changes need the MANAGE_RECURRING right, while listing needs only access to the
 * project. Input is checked in `scheduleIn`, and each change is pushed to the project's room with
 * the task's id.
 */
import type { ProjectTask } from '../../src/services/records.ts'
import type { Call } from '../call.ts'
import { copyCard } from '../cards/rules/copies.ts'
import { settle } from '../cards/rules/changes.ts'
import { descendantsOf } from '../cards/rules/tree.ts'
import { db, type StoredProject } from '../db.ts'
import { push } from '../push.ts'
import { badRequest, Refusal } from '../refusal.ts'
import { route } from '../routes.ts'
import { projectAllowing, projectIn } from './answers.ts'

/**
 * Both `weekly:1,3` and `weekly:1,weekly:3` pass, as does `monthly:1,15`. `weekly:7`, `monthly:32`
 * and a bare `weekly:` are refused.
 */
const day = '(weekly:)?[0-6](,(weekly:)?[0-6])*'
const monthDay = '(monthly:)?([1-9]|[12]\\d|3[01])'
/** Days may repeat their prefix, or name it once for all. */
const recurrences = new RegExp(`^(daily|weekly:${day}|monthly:${monthDay}(,${monthDay})*)$`)

function scheduleIn(call: Call): Pick<ProjectTask, 'recurrence' | 'recurring_time' | 'groups'> {
  // A missing recurrence becomes an empty string, which the pattern refuses like any other bad
  // value.
  const recurrence = call.optionalText('recurrence') ?? ''
  if (!recurrences.test(recurrence)) throw new Refusal(412, 'Choose at least one day')
  const recurring_time = call.optionalText('recurring_time')
  // Seconds and leading zeros are required: `09:30:00` passes, `9:30` and `24:00:00` don't. The
  // time may also be left out.
  if (recurring_time && !/^([01]\d|2[0-3])(:[0-5]\d){2}$/.test(recurring_time))
    throw badRequest('This is no time of day')
  // A group may have been deleted since it was chosen.
  const groups = call.ids('group_id').filter((id) => db.groups.get(id))
  return { recurrence, recurring_time, groups }
}

const managed = (call: Call) => projectAllowing(call, 'MANAGE_RECURRING')

function taskIn(call: Call, project: StoredProject): ProjectTask {
  const task = db.recurringCards.need(call.number('recurring_id'))
  // The right was checked for the project in the request, so a task of another project must not be
  // reachable through it.
  if (task.project_id !== project.id) throw new Refusal(404, 'There is no such recurring card')
  return task
}

route('project_recurring_cards.list_recurring_cards', 'GET', (call) => {
  const project = projectIn(call)
  return db.recurringCards.where(({ project_id }) => project_id === project.id)
})

/** The schedule keeps a hidden copy of the card: the card itself may change or go. */
route('project_recurring_cards.create_recurring_card', 'POST', (call) => {
  const project = managed(call)
  const card = db.cards.need(call.number('card_id'))
  // A project's top card has no parent to put a copy under.
  if (card.project_id !== project.id || card.parent_id === null) throw badRequest('This card cannot recur')
  // Read before copying, so that a bad schedule leaves no hidden card behind.
  const schedule = scheduleIn(call)
  const template = copyCard(card, db.cards.need(card.parent_id), [], call)
  for (const hidden of [template, ...descendantsOf(template)]) hidden.is_template = true
  settle(template)
  const task = db.recurringCards.insert({ project_id: project.id, template_id: template.id, ...schedule })
  push.toRoom(project, 'recurring_card_added', task.id, call.sid)
  return task
})

route('project_recurring_cards.update_recurring_card', 'PUT', (call) => {
  const project = managed(call)
  // Both arguments are worked out before anything is assigned, so a refused schedule leaves the
  // task unchanged.
  const task = Object.assign(taskIn(call, project), scheduleIn(call))
  push.toRoom(project, 'recurring_card_updated', task.id, call.sid)
  return task
})

route('project_recurring_cards.remove_recurring_card', 'DELETE', (call) => {
  const project = managed(call)
  const task = taskIn(call, project)
  const template = db.cards.get(task.template_id)
  // The list is complete before the first deletion. Looking for descendants after their parent had
  // gone could miss them.
  if (template) for (const { id } of [template, ...descendantsOf(template)]) db.cards.delete(id)
  db.recurringCards.delete(task.id)
  push.toRoom(project, 'recurring_card_deleted', task.id, call.sid)
})
