/*
 * Gathers what cards hold about people, for one project or for the projects of an organisation.
 * `personalData` makes a row for each card concerned, and `report` turns rows into a stored table
 * within a job. The routes demand their right before a card is read: MANAGE_PII_DATA for a
 * project, the admin level for an organisation.
 */
import { projectFields } from '../cards/rules/fields.ts'
import { valuesOf } from '../cards/rules/queries.ts'
import { db, type StoredProject } from '../db.ts'
import { storeFile } from '../files/files.ts'
import { tableFile } from '../files/tables.ts'
import { startJob } from '../jobs.ts'
import { orgIn } from '../organizations/answers.ts'
import { ownedBy } from '../ownedBy.ts'
import { demandOrgLevelToRead, Level } from '../rights.ts'
import { route } from '../routes.ts'
import { labelsOf } from '../search/labels.ts'
import { projectAllowing } from './answers.ts'

/**
 * Texts by the name of their column. Rows of one report may have different columns.
 */
type Row = Record<string, string>

/** What the cards of a project say about people, or about one: by the identifying field, or as sender of a request. */
function personalData(project: StoredProject, identifier: string | null): Row[] {
  const fields = projectFields(project)
  const personal = new Set(fields.filter(({ is_pii }) => is_pii).map(({ id }) => id))
  const identifying = project.pii_identifier_attribute_id
  // The identifying field counts as personal even where it isn't marked so.
  if (identifying) personal.add(identifying)
  return db.cards
    .where(({ project_id }) => project_id === project.id)
    .flatMap((card) => {
      const values = valuesOf(card).filter(({ id }) => personal.has(id))
      const sender = card.from_request?.email
      // In a project without an identifying field, the labels of all its personal fields can name
      // the person.
      const names = values.filter(({ id }) => id === identifying || !identifying).flatMap(labelsOf)
      // Whole labels are compared, without regard to case: `KIM` finds `Kim`, but not `Kim B`. The
      // result matters only if an identifier was given.
      const isMeant = [...names, sender].some((name) => name?.toLowerCase() === identifier?.toLowerCase())
      if (!(values.length || sender) || (identifier && !isMeant)) return []
      return [
        {
          '#': card.title,
          ...Object.fromEntries(values.map((value) => [value.name, labelsOf(value).join(', ')])),
          ...(sender && { 'Requester email': sender }),
        },
      ]
    })
}

/** A file of no workspace: those are listed for all who can open it. */
function report(rows: Row[], name: string, format: string): string {
  // Rows with the columns `#, A` and `#, B` give the heading `#, A, B`, and each row has an empty
  // cell for what it lacks. Without rows, the heading is `#` alone.
  const names = [...new Set(rows.flatMap((row) => Object.keys(row)))]
  const table = [names.length ? names : ['#'], ...rows.map((row) => names.map((column) => row[column] ?? ''))]
  return storeFile(tableFile(name, format, table), null).url
}

route('projects.export_pii_report', 'POST', (call) => {
  const project = projectAllowing(call, 'MANAGE_PII_DATA')
  const format = call.text('format')
  return startJob(call.user, () => report(personalData(project, null), `${project.slug}-people`, format))
})

/**
 * Each project looks for the identifier by its own identifying field, so one person may be found
 * through different fields.
 */
function ofOrg(orgId: number, identifier: string | null): Row[] {
  return db.projects
    .where(ownedBy({ type: 'org', id: orgId }))
    .flatMap((project) => personalData(project, identifier))
}

route('organizations.get_pii_data', 'GET', (call) => {
  const org = orgIn(call)
  demandOrgLevelToRead(call.user, org.id, Level.admin)
  return ofOrg(org.id, call.optionalText('identifier'))
})

route('organizations.export_pii_report', 'POST', (call) => {
  const org = orgIn(call)
  demandOrgLevelToRead(call.user, org.id, Level.admin)
  const format = call.text('format')
  const identifier = call.optionalText('identifier')
  return startJob(call.user, () => report(ofOrg(org.id, identifier), `${org.slug}-people`, format))
})
