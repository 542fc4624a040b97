/*
 * Manages the categories under which logs are written on cards, and lists or exports those logs
 * for one project. Requests for one category reach it through typeIn, which checks that the user
 * may read it. Creation fills in the fields one by one after the category is stored. Listing and
 * export share logsOf, so both see the same logs; the export then runs as a job that turns them
 * into a table file.
 */
import type { Attribute, ProjectLogType } from '../../src/services/records.ts'
import { db, type StoredUser } from '../db.ts'
import { storeFile } from '../files/files.ts'
import { type Cell, tableFile } from '../files/tables.ts'
import { startJob } from '../jobs.ts'
import { projectAllowing, projectIn } from '../projects/answers.ts'
import { badRequest } from '../refusal.ts'
import { canOpenProject, demand } from '../rights.ts'
import { openRoute, route } from '../routes.ts'
import { inHours, readMoment, textsOf, toMoment } from '../vql/values.ts'
import type { Visit } from './access.ts'
import { assignable } from './rules/assignable.ts'
import { createField } from './rules/definitions.ts'
import { streamFor } from './rules/journal.ts'
import { projectOf } from './rules/tree.ts'
import { demandReadable, demandType, demandUse, enable, homeNamed } from './types.ts'

function typeIn(call: Visit): ProjectLogType {
  const type = db.logTypes.need(call.number('type_id'))
  demandReadable(call.user, type)
  return type
}

openRoute('log_types.get_log_type', 'GET', (call) => typeIn(call))
openRoute('project_log_types.list_enabled_log_types', 'GET', (call) => {
  const project = projectIn(call)
  return db.logTypes.where(({ used_by }) => used_by.includes(project.id))
})

route('log_types.create_log_type', 'POST', (call) => {
  const { owner, used_by, is_project_specific, project } = homeNamed(call, 'card_log_type')
  // Stored with no fields at first; createField then gets the stored list itself, so the fields
  // end up on the category.
  const type = db.logTypes.insert({
    name: call.nameOf('A category'),
    attributes: [],
    owner,
    used_by,
    is_project_specific,
  })
  // Without a project the fields are created for an empty list of projects.
  const home = { owner, projects: project ? [project] : [], user: call.user }
  const fields = call.has('attributes') ? (call.list('attributes') as Attribute[]) : []
  for (const field of fields) createField(field, type.attributes, home)
  return type
})

/**
 * The logs go with their category, in whatever project they were written, so none is left pointing
 * to a missing type.
 */
const remove = (type: ProjectLogType) => {
  db.logTypes.delete(type.id)
  db.stream.deleteWhere((item) => item.stream_type === 'log' && item.type_id === type.id)
}

route('log_types.delete_log_type', 'DELETE', (call) => {
  const type = typeIn(call)
  demandType(call.user, 'card_log_type', type, 'DELETE')
  remove(type)
})

route('project_log_types.enable_log_type', 'POST', (call) => {
  const type = typeIn(call)
  enable(call, 'card_log_type', type)
  return type
})

/** A category of this workspace alone is deleted with its logs; a shared one is only switched off here. */
route('project_log_types.disable_or_delete_log_type', 'DELETE', (call) => {
  const project = projectIn(call)
  const type = typeIn(call)
  demand(call.user, project, 'card_log_type', 'DELETE', type.id)
  demandUse(project, type)
  if (type.is_project_specific) remove(type)
  else type.used_by = type.used_by.filter((id) => id !== project.id)
  // True means that the category is gone altogether, false that it was only switched off in this
  // project.
  return type.is_project_specific
})

/**
 * A shared category holds logs of several projects, so the project is compared as well as the
 * type.
 */
const logsOf = (type: ProjectLogType, projectId: number, reader: StoredUser | null) =>
  db.stream
    .where((item) => item.stream_type === 'log' && item.type_id === type.id && item.project_id === projectId)
    .map(streamFor(reader))

openRoute('project_log_types.list_logs', 'GET', (call) => {
  const project = projectIn(call)
  return logsOf(typeIn(call), project.id, call.user)
})

route('project_log_types.list_attribute_choices', 'GET', (call) => {
  const project = projectIn(call)
  // Only members have choices here; any other type name gets an empty list.
  return call.text('type_name') === 'members' ? assignable(project) : []
})

/** A table with one line for each log between two days. */
route('log_types.export_logs', 'POST', (call) => {
  const type = typeIn(call)
  const project = projectAllowing(call, 'EXPORT_DATA')
  const format = call.optionalText('format') ?? 'csv'
  // Both days are read before the job starts, so a bad range is refused in the answer to the
  // request and not later in the job.
  const from = readMoment(call.text('from_date'))
  const to = readMoment(call.text('to_date'))
  if (!from || !to) throw badRequest('Say from which day to which')
  return startJob(call.user, () => {
    const rows = logsOf(type, project.id, call.user).flatMap((log) => {
      // Log dates count seconds and Date takes milliseconds: 86400 becomes 86400000.
      const { day } = toMoment(new Date(Number(log.date) * 1000))
      // Both end days belong to the range. An empty list makes flatMap drop the log, and the test
      // of the stream type lets the compiler see the fields of a log.
      if (log.stream_type !== 'log' || day < from.day || day > to.day) return []
      // The cells follow the fields of the category, not those of the log, so every line keeps the
      // columns of the heading. A field the log lacks gives an empty cell.
      const values = type.attributes.map(({ id }): Cell => {
        const held = log.attributes.find((value) => value.id === id)
        if (!held) return ''
        const value = held.type === 'time' ? inHours(held.value) : held.value
        // Numbers stay numbers in the table; other values become text, with several joined as in
        // “red, blue”.
        return typeof value === 'number' ? value : textsOf(held).join(', ')
      })
      // The card may have moved to a workspace that is closed to the reader.
      const card = db.cards.get(log.card_id)
      const title = card && canOpenProject(call.user, projectOf(card)) ? card.title : ''
      return [[day, log.user.display_name, title, ...values]]
    })
    // The three fixed names must match the day, person and title that begin each line above.
    const names = ['Date', 'Person', 'Card', ...type.attributes.map(({ name }) => name)]
    return storeFile(tableFile(type.name, format, [names, ...rows]), null).url
  })
})
