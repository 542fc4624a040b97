/*
 * Turns short descriptions into stored cards with a believable past. The central function, tell,
 * inserts a card, replays its way through the columns, then sets groups, states, values,
 * subscriptions and comments, and calls itself for the cards below. Activities go through
 * happened, which comment and log use as well, and times are given in days before now. Groups,
 * types and fields have to exist before a story refers to them.
 */
import type {
  Activity,
  Attribute,
  CardComment,
  CardLog,
  CardStateId,
  ProjectTask,
} from '../../src/services/records.ts'
import { answerValue, readValue } from '../cards/rules/fieldValues.ts'
import { createField } from '../cards/rules/definitions.ts'
import { insertCard } from '../cards/rules/create.ts'
import { fieldsOf, findField, keepValue } from '../cards/rules/fields.ts'
import { insertGroup, type GroupWishes } from '../cards/rules/groups.ts'
import { addComment, addToStream, cardRef, groupRef } from '../cards/rules/journal.ts'
import { addMember } from '../cards/rules/membership.ts'
import { mentionedIn } from '../cards/rules/mentions.ts'
import { stateChange } from '../cards/rules/stateChanges.ts'
import { setState } from '../cards/rules/states.ts'
import { projectOf, topCardOf } from '../cards/rules/tree.ts'
import { insertModel } from '../cards/models.ts'
import {
  db,
  type StoredCard,
  type StoredGroup,
  type StoredModel,
  type StoredProject,
  type StoredUser,
} from '../db.ts'
import { userRef } from '../user/users.ts'
import { daysAgo } from './days.ts'

/**
 * Works for a workspace and for a card type, told apart by `used_by`. A type passes on all
 * workspaces that use it, and the first of them supplies the owner and the acting user, so a type
 * used nowhere fails here.
 */
export const addField = (
  owner: StoredProject | StoredModel,
  type: Attribute['type'],
  name: string,
  options: Record<string, unknown> = {},
  more: Partial<Attribute> = {},
): Attribute => {
  const projects = 'used_by' in owner ? owner.used_by.map((id) => db.projects.need(id)) : [owner]
  const user = db.users.need(projects[0].created_by)
  const field = createField({ type, name, options }, owner.attributes, {
    owner: projects[0].owner,
    projects,
    user,
  })
  // Copied onto the field after createField has run, so these properties replace whatever it has
  // set. The caller gets the same object back.
  return Object.assign(field, more)
}

/** The groups behind a field of labels or choices. */
export const addChoices = (project: StoredProject, field: Attribute, choices: GroupWishes[]): StoredGroup[] =>
  choices.map((choice) => insertGroup(db.groupTypes.need(field.group_type_id), topCardOf(project), choice))

/**
 * Needs at least one workspace, as the first one gives the owner. A type for exactly one workspace
 * counts as specific to it, unless `more`, which is spread last, says otherwise.
 */
export const addCardType = (
  name: string,
  projects: StoredProject[],
  more: Partial<StoredModel> = {},
): StoredModel =>
  insertModel({
    name,
    used_by: projects.map(({ id }) => id),
    is_project_specific: projects.length === 1,
    owner: projects[0].owner,
    ...more,
  })

export interface Story {
  title: string
  by?: StoredUser
  /** Days since the card was made. */
  age?: number
  /** The columns through which the card went; it stands in the last one. */
  through?: StoredGroup[]
  /**
   * Groups the card simply belongs to, such as labels. Unlike the path, they leave no moves or
   * stays behind.
   */
  groups?: StoredGroup[]
  type?: StoredModel
  /** By field name, in the form in which people send them. */
  values?: Record<string, unknown>
  /**
   * Wins over the state that a column or other group gives.
   */
  state?: CardStateId
  comments?: [who: StoredUser, daysAgo: number, text: string][]
  followers?: StoredUser[]
  /**
   * Child cards; each takes over the author and 80 % of the age unless it has its own.
   */
  below?: Story[]
  more?: Partial<StoredCard>
}

/** Puts a card on a board as if people had worked on it for a while. */
export function tell(board: StoredCard, story: Story): StoredCard {
  const { by = db.users.need(projectOf(board).created_by), age = 12, through = [], groups = [] } = story
  // The last update lies at a tenth of the age: 1.2 days ago for the default of 12. Properties in
  // `more` come last and override these.
  const card = insertCard(by, {
    project_id: board.project_id,
    parent_id: board.id,
    title: story.title,
    model_id: story.type?.id ?? null,
    created_at: daysAgo(age),
    updated_at: daysAgo(age * 0.1),
    ...story.more,
  })
  happened(card, by, age, { verb: 'CREATE', message: '{actor} created {object}', object: cardRef(card) })
  const actors = [by, ...(story.followers ?? [])]
  // Spreads the moves evenly over the age. With 12 days and three columns they happen 12, 8 and 4
  // days ago, made by author and followers in turn. Each stay ends when the next begins, and the
  // last has no end because the card is still there.
  through.forEach((group, step) => {
    const [actor, days] = [actors[step % actors.length], age * (1 - step / through.length)]
    const message = '{actor} moved {object} to {target}'
    happened(card, actor, days, { verb: 'MOVE', message, object: cardRef(card), target: groupRef(group) })
    const isLast = step === through.length - 1
    db.stays.insert({
      card_id: card.id,
      group: groupRef(group),
      from: daysAgo(days),
      to: isLast ? null : daysAgo(days - age / through.length),
      user: userRef(actor),
    })
    // Leaves only this step, not the whole story: just a completed column adds a change of state
    // to the activities.
    if (group.card_state !== 'completed') return
    // The old state is named after the nearest earlier column that has one. A support ticket goes
    // from 'Being solved' to 'Solved'; a pallet, whose earlier columns have no state, starts from
    // 'Undecided'.
    const before = through.findLast(({ card_state }, index) => card_state && index < step)
    happened(card, actor, days, stateChange(card, before?.title ?? 'Undecided', group.title))
  })
  // Of the path, only the last column becomes a membership. It comes before the other groups, so a
  // state on one of those would replace the column's.
  for (const group of [...through.slice(-1), ...groups]) {
    addMember(card, group, null)
    if (group.card_state) setState(card, group.card_state)
  }
  if (story.state) setState(card, story.state)
  // Has to wait until all states are set, since only then is it known whether the card is
  // finished. The date matches the last update.
  if (card.finished) card.finished_at = daysAgo(age * 0.1)

  for (const [name, value] of Object.entries(story.values ?? {})) {
    const field = findField(fieldsOf(card), name)
    // A misspelt field stops the sample at once instead of leaving a card without its value.
    if (!field) throw new Error(`“${card.title}” has no field “${name}”`)
    keepValue(card, field, readValue(value, { card, field, user: by, held: null }))
  }
  // The set keeps an author who is also listed as a follower from being subscribed twice.
  for (const user of new Set(actors)) {
    db.cardSubscriptions.insert({ user_id: user.id, card_id: card.id, send_emails: true })
  }
  for (const [who, days, text] of story.comments ?? []) comment(card, who, days, text)
  for (const each of story.below ?? []) tell(card, { by, age: age * 0.8, ...each })
  return card
}

/** A link with fields of its own, or else a mirror of its target. */
export const addLink = (
  board: StoredCard,
  target: StoredCard,
  { by, hasOwnFields = false }: { by: StoredUser; hasOwnFields?: boolean },
): StoredCard =>
  insertCard(by, {
    project_id: board.project_id,
    parent_id: board.id,
    title: target.title,
    is_link: true,
    link_id: target.id,
    link_has_own_attributes: hasOwnFields,
    state: target.state,
    finished: target.finished,
  })

/** Cards that come back by themselves are copies of hidden ones. */
export function addRecurring(
  board: StoredCard,
  title: string,
  schedule: Pick<ProjectTask, 'recurrence' | 'recurring_time'> & Partial<ProjectTask>,
): void {
  const { id: project_id, created_by } = projectOf(board)
  // The hidden card holds the title, while the schedule is a record of its own that points to it.
  // The schedule is spread last there, so it can replace the empty list of groups.
  const template = insertCard(db.users.need(created_by), {
    project_id,
    parent_id: board.id,
    title,
    is_template: true,
  })
  db.recurringCards.insert({ project_id, template_id: template.id, groups: [], ...schedule })
}

/**
 * Stores the comment first, because the activities refer to its id. A mention adds a second
 * activity, one for the comment however many people it names. Callers use the returned comment to
 * mark it further.
 */
export function comment(
  card: StoredCard,
  user: StoredUser,
  days: number,
  message: string,
): CardComment & { id: number } {
  const added = addComment({ user }, card, message, { date: daysAgo(days) })
  const commented = {
    object: { type: 'CardComment', id: added.id, value: message },
    target: cardRef(card),
  }
  happened(card, user, days, { verb: 'CREATE', message: '{actor} commented on {target}', ...commented })
  if (mentionedIn(message, projectOf(card)).length) {
    happened(card, user, days, {
      verb: 'MENTION',
      message: '{actor} mentionned you on {target}',
      ...commented,
    })
  }
  return added
}

/**
 * Fills in what activities have in common, from the card's workspace and the user. The caller's
 * part is spread last and may override it. A workspace that no organization owns gets null as
 * `org_id`.
 */
export function happened(
  card: StoredCard,
  user: StoredUser,
  days: number,
  happening: Pick<Activity, 'verb' | 'message'> & Partial<Activity>,
): { id: number } {
  const { id, owner } = projectOf(card)
  return addToStream<Activity>({
    stream_type: 'activity',
    date: daysAgo(days),
    project_id: id,
    card_id: card.id,
    org_id: owner.type === 'org' ? owner.id : null,
    actor: userRef(user),
    ...happening,
  })
}

/** A log with values by field name. */
export function log(
  card: StoredCard,
  user: StoredUser,
  days: number,
  type: { id: number; name: string; attributes: Attribute[] },
  values: Record<string, unknown>,
): void {
  // Follows the order of the type's attributes. Attributes without a value are left out, and so
  // are values whose name the type does not know; tell would throw for those.
  const attributes = type.attributes
    .filter(({ name }) => name in values)
    .map((field) => {
      const value = readValue(values[field.name], { card, field, user, held: null })
      return { id: field.id, name: field.name, type: field.type, value: answerValue(field.type, value, card) }
    })
  // Written before the activity, which needs the id of this entry.
  const { id } = addToStream<CardLog>({
    stream_type: 'log',
    date: daysAgo(days),
    project_id: card.project_id,
    card_id: card.id,
    user: userRef(user),
    type_id: type.id,
    attributes,
  })
  const object = { type: 'CardLog', id, value: type.name }
  happened(card, user, days, {
    verb: 'CREATE',
    message: '{actor} logged {object} on {target}',
    object,
    target: cardRef(card),
  })
}
