/*
 * Creates, orders and removes the groups of cards, together with the contexts they belong to. The
 * order lives in each group's position, counted from 1 among its siblings, and placeGroup and
 * takeOut renumber the whole line rather than shift single places. New groups are inserted with
 * position 0 and then put at the end. For types with a set period, their dates follow on from the
 * group that was last until then.
 */
import { blankGroup } from '../../../src/services/blankRecords.ts'
import type { CardGroupType } from '../../../src/services/records.ts'
import { db, type StoredCard, type StoredGroup, type StoredProject } from '../../db.ts'
import { deleteWith } from '../../deleteWith.ts'
import { toMoment } from '../../vql/values.ts'
import type { ActionOptions } from './automations.ts'
import { projectOf, topCardOf } from './tree.ts'

/** The groups among which this one has its place, in order: of the same type and, except for organisations, board. */
function siblingsOf(group: StoredGroup): StoredGroup[] {
  // The group itself is left out whether or not it is stored already, so callers can add it at the
  // place they want. Archived groups hold no place.
  return db.groups
    .where(
      (other) =>
        other !== group &&
        !other.is_archived &&
        other.type_id === group.type_id &&
        (group.scope === 'org' || other.parent_id === group.parent_id),
    )
    .sort((a, b) => a.position - b.position)
}

/** Puts a group at a place among the others, from 1 (null: the end). */
export function placeGroup(group: StoredGroup, position: number | null): void {
  const line = siblingsOf(group)
  // With A, B and C in line, place 2 gives A, the group, B, C, numbered 1 to 4. Places below 1
  // mean the start, and places past the end mean the end.
  line.splice(position === null ? line.length : Math.max(position - 1, 0), 0, group)
  line.forEach((other, index) => (other.position = index + 1))
}

/** Closes the gap that a group leaves. */
export function takeOut(group: StoredGroup): void {
  // Finds the line by the group's present type and board, so it must run before either is changed.
  // The position of the group itself is not touched.
  siblingsOf(group).forEach((other, index) => (other.position = index + 1))
}

const colors = ['#e33c3b', '#f7a541', '#68b98b', '#009fb7', '#8367c7', '#d9699c', '#5b7db1', '#b08d57']

export function insertGroup(
  type: CardGroupType,
  board: StoredCard,
  values: Partial<StoredGroup>,
): StoredGroup {
  const group = db.groups.insert({
    ...blankGroup(),
    title: '',
    ...(type.auto_random_color && { color: colors[Math.floor(Math.random() * colors.length)] }),
    type_id: type.id,
    scope: type.scope,
    owner: projectOf(board).owner,
    ...(type.scope === 'org' ? {} : { parent_id: board.id }),
    position: 0,
    ...values,
  })
  // Dates are worked out only if no start was given; an end given alone is overwritten.
  if (type.auto_assign_period && !values.start_date)
    Object.assign(group, nextPeriod(group, type.auto_assign_period))
  // Any position among the values is replaced here: a new group goes last.
  placeGroup(group, null)
  return group
}

export type GroupWishes = Partial<StoredGroup> & { title: string }

/** A context with its groups; the groups come back in order. */
export function addContext(
  project: StoredProject,
  context: { name: string } & Partial<Parameters<typeof db.groupTypes.insert>[0]>,
  groups: (string | GroupWishes)[],
  board: StoredCard = topCardOf(project),
): StoredGroup[] {
  const type = db.groupTypes.insert({
    singular_name: null,
    plural_name: null,
    description: null,
    icon: null,
    scope: 'project',
    one_group_per_card: true,
    auto_random_color: false,
    auto_assign_period: null,
    used_by: [project.id],
    is_project_specific: true,
    owner: project.owner,
    attribute_id: null,
    ...context,
  })
  // Inserting one by one matters: each group lands behind the one before, and with a set period
  // its dates start where that one's end.
  return groups.map((group) => insertGroup(type, board, typeof group === 'string' ? { title: group } : group))
}

/** Where groups follow each other in time, a new one begins when the last one ends. */
function nextPeriod(group: StoredGroup, period: string): Pick<StoredGroup, 'start_date' | 'end_date'> {
  // “2w” gives 2 and “w”. A bare number such as “10” gives an empty unit and counts as days.
  const [, amount, unit = 'd'] = /^(\d+)([hwm]?)$/.exec(period) ?? []
  const last = siblingsOf(group).at(-1)?.end_date as string | null | undefined
  // With the time added, the day is read as local midnight; a day alone would be read as UTC and
  // could shift to the day before. Without an earlier end, the period starts now.
  const start = last ? new Date(`${last}T00:00:00`) : new Date()
  const end = new Date(start)
  // If the last group ended on 1 March, “2w” runs from 1 to 15 March. Months that are too short
  // spill over: one month after 31 January falls in March.
  if (unit === 'm') end.setMonth(end.getMonth() + Number(amount))
  else if (unit === 'h') end.setHours(end.getHours() + Number(amount))
  else end.setDate(end.getDate() + Number(amount) * (unit === 'w' ? 7 : 1))
  return { start_date: toMoment(start).day, end_date: toMoment(end).day }
}

export function removeGroup(group: StoredGroup): void {
  takeOut(group)
  db.groups.delete(group.id)
  deleteWith('groups', new Set([group.id]))
  // Automation actions that name this group go with it; those without a group in their options
  // stay.
  db.groupActions.deleteWhere(({ options }) => (options as ActionOptions).group?.id === group.id)
  // Goes through the cards of all projects, since a group with the scope of an organisation isn't
  // tied to one board.
  for (const card of db.cards.all()) card.groups = card.groups.filter(({ id }) => id !== group.id)
}
