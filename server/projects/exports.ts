/*
 * Turns the cards or the journal of a workspace into a stored file, and answers its list of
 * activities. Both exports demand the right and pick their records while the request is handled; a
 * job then builds the file and ends with its address. The cells of cards come from `cellOf`, which
 * looks them up by the name of the column. Activities come from `activitiesOf`, which the list and
 * the export call with different margins.
 */
import type { Activity, Card } from '../../src/services/records.ts'
import type { Call } from '../call.ts'
import { cardAnswer } from '../cards/answers.ts'
import { isInJournal, streamFor } from '../cards/rules/journal.ts'
import { filterCards } from '../cards/rules/queries.ts'
import { inOrder } from '../cards/rules/tree.ts'
import { db, utcText, type StoredProject, type StoredStreamItem } from '../db.ts'
import { storeFile } from '../files/files.ts'
import { type Cell, tableFile } from '../files/tables.ts'
import { startJob } from '../jobs.ts'
import { publicOrigin } from '../origins.ts'
import { route } from '../routes.ts'
import { labelsOf } from '../search/labels.ts'
import { readMoment } from '../vql/values.ts'
import { projectAllowing, projectIn } from './answers.ts'

/** Dates keep the time of Greenwich, and people read that of where they are. */
const localText = (text: string): string =>
  text.replace(/\d{4}-\d\d-\d\d[ T][\d:.]+Z?/g, (stored) =>
    new Date(readMoment(stored)!.time).toLocaleString('sv'),
  )

const yesNo = (value: boolean | undefined) => (value ? 'Yes' : 'No')

/** The groups in which the card has been, in order. */
const pastGroups = (card: Card) => db.stays.of(card).map(({ group }) => String(group.value))

/**
 * The keys are the names that a request may send in `attributes`. Their order here is the order of
 * the table when it sends none.
 */
const columns: Record<string, (card: Card, project: StoredProject, origin: string) => Cell> = {
  id: ({ id }) => id,
  'card ref': ({ ref }) => ref,
  // With the slug `shop`, card 12 is at `/#/p/shop#12`, and at `/#/p/shop/12` once it has a board
  // of its own.
  url: ({ ref, board_created }, { slug }, origin) =>
    `${origin}/#/p/${slug}${board_created ? '/' : '#'}${ref}`,
  'parent id': ({ parent_id }) => parent_id ?? '',
  'created at': ({ created_at }) => localText(utcText(created_at)),
  'created by': ({ id }) => db.cards.get(Number(id))?.created_by?.display_name ?? '',
  'is link': ({ is_link }) => yesNo(is_link),
  'link id': ({ link_id }) => link_id ?? '',
  title: ({ title }) => title,
  'full title': ({ path, title }) => [...path.slice(1).map((parent) => parent.title), title].join(' / '),
  'is archived': ({ is_archived }) => yesNo(is_archived),
  'nb children': ({ nb_children }) => nb_children,
  'nb finished children': ({ nb_finished_children }) => nb_finished_children,
  state: ({ state }) => state,
  'nb comments': ({ nb_comments }) => nb_comments,
  'image cover url': ({ image_cover_url }) => image_cover_url ?? '',
  'past groups': (card) => pastGroups(card).join(', '),
  model: ({ model_id }) => db.models.get(model_id)?.name ?? '',
}

/** One of the columns above, a context or a field. */
function cellOf(card: Card, name: string, project: StoredProject, origin: string): Cell {
  // A name in `columns` wins over a field or context of the same name. `hasOwn` keeps inherited
  // names such as `toString` from passing for columns.
  if (Object.hasOwn(columns, name)) return columns[name](card, project, origin)
  const field = card.attributes.find((value) => value.name === name)
  if (field?.type === 'date') return localText(labelsOf(field).join())
  // A number goes into the table as a number; other values become text, two labels as `a, b`.
  if (field) return typeof field.value === 'number' ? field.value : labelsOf(field).join(', ')
  // What is neither a column nor a field is taken for a context. If the card has no group in it,
  // or no such context exists, the cell is empty and nothing is refused.
  return card.groups
    .filter(({ type_id }) => db.groupTypes.get(type_id)?.name === name)
    .map(({ title }) => title)
    .join(', ')
}

route('projects.export_project', 'POST', (call) => {
  const project = projectAllowing(call, 'EXPORT_DATA')
  const format = call.text('format')
  const names = call.value('attributes') ? (call.list('attributes') as string[]) : Object.keys(columns)
  // Descendants are left out only if the flag is sent and is false; then the cards directly below
  // the top card remain.
  const isIncluded =
    call.has('include_descendants') && !call.flag('include_descendants')
      ? (parentId: unknown) => parentId === project.top_level_card_id
      : () => true
  const cards = db.cards
    .where(({ project_id, is_template, ref, parent_id }) => {
      return project_id === project.id && !is_template && ref !== 0 && isIncluded(parent_id)
    })
    .sort(inOrder)
  const found = filterCards(cards, call.optionalText('filter'), call.user)
  const origin = publicOrigin(call.request)
  return startJob(call.user, () => {
    const answers = found.map((card) => cardAnswer(card, call.user))
    // JSON holds the whole answers and pays no heed to the chosen columns. Other formats get a
    // table with the names as its first row.
    const file =
      format === 'json'
        ? {
            name: `${project.slug}.json`,
            mimetype: 'application/json',
            data: Buffer.from(JSON.stringify(answers)),
          }
        : tableFile(project.slug, format, [
            names,
            ...answers.map((card) => names.map((name) => cellOf(card, name, project, origin))),
          ])
    return storeFile(file, null).url
  })
})

/** Texts give the reader's local time without saying where that is: no place is further away than this. */
const widest = 14 * 3600
/**
 * Seconds since 1970, with the text read as UTC. `2024-05-01 10:30` is parsed as
 * `2024-05-01T10:30Z`, while `2024-05-01` loses the Z again, because a date alone already means
 * midnight UTC. A text that can't be parsed gives NaN, and no activity matches that.
 */
const timeOf = (text: string | null) =>
  text ? Date.parse(`${text.replace(' ', 'T')}Z`.replace(/^([\d-]+)Z$/, '$1')) / 1000 : null

/** The margins, in seconds, lie before `from_date` and after `to_date`. */
function activitiesOf(call: Call, project: StoredProject, [before, after]: number[]): StoredStreamItem[] {
  // A bound that is missing becomes infinite, so the comparisons below hold without a case of
  // their own.
  const from = timeOf(call.optionalText('from_date')) ?? -Infinity
  const to = timeOf(call.optionalText('to_date')) ?? Infinity
  const userId = call.optionalNumber('user_id')
  const verb = call.optionalText('verb')
  return db.stream
    .where((item) => {
      if (!isInJournal(item) || item.project_id !== project.id) return false
      const date = Number(item.date)
      // An actor without a record has no id here, so such items drop out as soon as `user_id` is
      // given.
      const actor = typeof item.actor === 'object' ? item.actor?.id : null
      return (
        date >= from - before &&
        date <= to + after &&
        (userId === null || actor === userId) &&
        (verb === null || item.verb === verb)
      )
    })
    .sort((a, b) => Number(b.date) - Number(a.date) || b.id - a.id)
    .map(streamFor(call.user))
}

// Both ends are widened by 50,400 seconds, so the answer can hold activities from just outside the
// days asked for.
route('projects.list_activities', 'GET', (call) => activitiesOf(call, projectIn(call), [widest, widest]))

const textOf = (part: Activity['object']): string => {
  if (!part || typeof part === 'string') return part ?? ''
  const { value } = part
  if (typeof value !== 'object' || value === null) return String(value)
  // The first of these that is set is shown; an object with none of them gives an empty text.
  const { name, msg, display_name } = value as Record<'name' | 'msg' | 'display_name', string | undefined>
  return name ?? msg ?? display_name ?? ''
}

route('projects.export_activities', 'POST', (call) => {
  const project = projectAllowing(call, 'EXPORT_DATA')
  // `to_date` is read as the midnight at which that day begins. Another 86,399 seconds reach its
  // 23:59:59, so the last day is part of the export.
  const activities = activitiesOf(call, project, [0, 24 * 3600 - 1]) as Activity[]
  return startJob(call.user, () => {
    const rows = activities.map(({ date, actor, verb, object, target }) => [
      utcText(Number(date)),
      typeof actor === 'object' ? (actor?.display_name ?? '') : actor,
      verb,
      textOf(object),
      textOf(target),
    ])
    const file = tableFile(`${project.slug}-activity`, call.optionalText('format') ?? 'csv', [
      ['Date', 'Person', 'Action', 'Object', 'On'],
      ...rows,
    ])
    return storeFile(file, null).url
  })
})
