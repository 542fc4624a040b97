/*
 * Serves the routes that list importers, give access to them, read a source and start an import. A
 * file is usually read first by the discover route, which keeps its table under a number for that
 * person; the import route then takes that number with a mapping, or reads a file or remote list
 * itself. `rowsWork` and `cardsWork` check the request at once and return a generator, which
 * `runImport` steps through later. Errors that should refuse the request must therefore be thrown
 * before the generator is returned.
 */
import { Params, type Call } from '../call.ts'
import type { StoredUser } from '../db.ts'
import { readTable, type Table } from '../files/readTable.ts'
import { backToApplication } from '../organizations/integrations.ts'
import { projectAnswer, projectIn } from '../projects/answers.ts'
import { addFirstView } from '../projects/firstView.ts'
import { createFromCall } from '../projects/projects.ts'
import { badRequest, forbidden, Refusal } from '../refusal.ts'
import { demand } from '../rights.ts'
import { route } from '../routes.ts'
import { importCards, readExportedCards } from './exportedCards.ts'
import { fieldsToMap } from './exportedRows.ts'
import { RowsImporter } from './importRows.ts'
import { runImport, type Work } from './runImport.ts'
import { importers, remoteLists } from './sources.ts'
import { findContext, readMapping } from './targets.ts'

/**
 * Keyed by the stored user object itself, so access lasts as long as that object does in this
 * process.
 */
const authorized = new WeakSet<StoredUser>()
/** The files that each person has had read. Their places in the list are their ids, from 1. */
const discovered = new WeakMap<StoredUser, Table[]>()

/**
 * `isOpening` is for the route that gives access: without it, that route would be refused for lack
 * of the very access it grants.
 */
function importerIn(call: Call, isOpening = false) {
  const importer = importers.find(({ name }) => name === call.value('name'))
  if (!importer) throw new Refusal(404, 'There is no such importer')
  if (importer.needs_authorization && !isOpening && !authorized.has(call.user)) {
    throw forbidden(`You have not given access to ${importer.title}`)
  }
  return importer
}

function uploadIn({ files: [file] }: Call) {
  if (!file) throw badRequest('No file was sent')
  return file
}

/** Nothing when the source cannot be read, or names no column. */
function tableIn(call: Call): Table | undefined {
  if (importerIn(call).import_from === 'remote') {
    return remoteLists.find(({ id }) => id === call.value('remote_id'))
  }
  const id = call.optionalNumber('discover_file_id')
  // Ids start at 1, so 0 or a number past the end finds nothing, as does an id of somebody else's
  // file.
  if (id !== null) return discovered.get(call.user)?.[id - 1]
  // Stands outside the `try`, so a missing file is refused as such and not taken for an unreadable
  // one.
  const file = uploadIn(call)
  try {
    const { rows, decimalMark } = readTable(file)
    const [head, ...others] = rows
    // Cuts blank names off the end but keeps those in between, so that column numbers still fit
    // the rows: `Task`, blank, `Cost`, blank becomes `Task`, blank, `Cost`. A file without rows
    // throws here and ends in the `catch`.
    const names = head.slice(0, head.findLastIndex((name) => name.trim()) + 1).map((name) => name.trim())
    return names.length ? { rows: [names, ...others], decimalMark } : undefined
  } catch {
    return undefined
  }
}

route('importers.list_available', 'GET', () => importers)

route('importers.authorize', 'PAGE', (call) => {
  importerIn(call, true)
  const back = backToApplication(call)
  authorized.add(call.user)
  return back
})

route('importers.list_projects', 'GET', (call) =>
  importerIn(call).import_from === 'remote' ? remoteLists.map(({ id, title }) => [id, title]) : [],
)

route('importers.discover', 'POST', (call) => {
  const table = tableIn(call)
  if (!table) return { error: 'The source could not be read' }
  const fields = fieldsToMap(table.rows[0])
  if (!call.files.length) return { fields }
  // New tables go at the end, so ids handed out earlier stay valid.
  const tables = [...(discovered.get(call.user) ?? []), table]
  discovered.set(call.user, tables)
  return { fields, file_id: tables.length }
})

function rowsWork(call: Call, options: Params): Work {
  const table = tableIn(call)
  if (!table) throw badRequest('The source could not be read')
  const targets = readMapping(call.object('mapping'), table.rows[0].length)
  const keyColumn = importerIn(call).support_updates ? call.optionalNumber('update_field') : null
  const key = targets.find(({ column }) => column === keyColumn)
  // With a key column the rows can find their cards, so a title is not demanded. A key counts only
  // if its column is mapped too.
  if (!key && !targets.some(({ type }) => type === 'title'))
    throw badRequest('No field is mapped to the title')
  const separator = options.optionalText('separator') || ','
  const wishes = { table, targets, key, separator, updateOnly: call.flag('update_only') }
  return function* (project, isNew) {
    // `yield*` passes on the pauses that let `runImport` give others a turn. The run comes first
    // because it may create the context that is looked up next for the board view.
    const errors = yield* new RowsImporter(project, wishes, { user: call.user }).run()
    const context = targets.find(({ type }) => type === 'context')
    if (isNew && context) addFirstView(project, 'kanban', findContext(project, context.name))
    else if (isNew) addFirstView(project, 'list')
    return errors
  }
}

function cardsWork(call: Call, options: Params): Work {
  const cards = readExportedCards(uploadIn(call).data)
  const wanted = cards.filter(({ is_archived }) => !is_archived || !options.flag('skip_archived'))
  return function* (project) {
    yield* importCards(project, wanted, { user: call.user })
    addFirstView(project, 'list')
    return []
  }
}

route('importers.import_project', 'POST', (call) => {
  const importer = importerIn(call)
  const existing = call.value('project_id') ? projectIn(call) : undefined
  if (existing) {
    demand(call.user, existing, 'project', 'IMPORT_DATA')
    if (importer.new_projects_only) throw badRequest('This importer only makes new workspaces')
    // A status other than null means that an import is running or has failed.
    if (existing.status) throw badRequest('This workspace is busy, try again in a moment')
  }
  const options = new Params(call.value('options') ? call.object('options') : {})
  // What is refused leaves no workspace behind.
  const work = (importer.require_mapping ? rowsWork : cardsWork)(call, options)
  // `tasks.csv` gives the title `tasks`. When the file was sent earlier to the discover route,
  // this call holds none, and the importer's own title is used.
  const title = call.optionalText('title') ?? call.files.at(0)?.name.replace(/\.\w+$/, '') ?? importer.title
  const project = existing ?? createFromCall(call, { title })
  // Returns after setting the status to `importing`, so the answer goes out before the cards are
  // made.
  runImport(project, work, { user: call.user, isNew: !existing })
  return projectAnswer(project, call.user)
})
