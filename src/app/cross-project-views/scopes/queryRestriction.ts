/*
 * Writes a choice of workspaces as the opening clause of a query, and finds, strips and reads such
 * a clause again. The patterns at the top define what counts as one; the builder's output has to
 * fit them, or replacing would pile a second clause on the first. Writing groups the workspaces
 * with `byOrigin`, reading goes back from titles and names to records.
 */
import { ownerTerm, projectTerm, textPattern, unescapeText } from '@/app/common/vql'
import { services } from '@/app/registry'
import type { Project } from '@/services/records'
import { byOrigin, projectsOfOrg } from './filterScopes'

// A choice of workspaces can also stand at the start of a query: `(team="Acme" and (project="A")) or project="B"`.

const maybeBracketed = (pattern: string) => `(?:\\(${pattern}\\)|${pattern})`
const project = `project=(${textPattern})`
const team = `team=(${textPattern})`
const projects = maybeBracketed(`${project}(?: or ${project})*`)
const teamGroup = maybeBracketed(`(?:${team} and ${projects}|${projects} and ${team})`)
/**
 * Alternatives are tried from the left: with `team` first, `team="Acme" and (project="A")` would
 * match up to the name, and the project part would be left in the query.
 */
const run = `(?:(?:${teamGroup}|${team}|${project})(?: or )?)+`
const restriction = new RegExp(`^(?:${maybeBracketed(run)}(?: or )?)+(?: and )?`)

const namesIn = (text: string, clause: string): string[] =>
  [...text.matchAll(new RegExp(clause, 'g'))].map(([, name]) => unescapeText(name))

/** Only brackets that belong together: `(a) or (b)` keeps its own. */
function withoutBrackets(text: string): string {
  // Quoted texts go first, so that the brackets in a title such as `Desk (old)` don't count.
  const bare = text.replace(new RegExp(textPattern, 'g'), '')
  let depth = 0
  // Where the depth first returns to zero: at index 2 in `(a) or (b)`, which isn't the end, so
  // that text stays as it is.
  const closesAt = [...bare].findIndex((sign) => !(depth += Number(sign === '(') - Number(sign === ')')))
  return bare.startsWith('(') && closesAt === [...bare].length - 1 ? text.slice(1, -1) : text
}

export function buildTeamsAndProjectFilter(
  chosen: readonly Project[],
  available: readonly Project[],
): string {
  const parts = byOrigin(chosen, available).map(({ projects, org, isWhole }) => {
    const titles = [...new Set(projects.map(({ title }) => title))].map(projectTerm).join(' or ')
    if (!org) return titles
    return isWhole ? ownerTerm(org.name) : `(${ownerTerm(org.name)} and (${titles}))`
  })
  return withoutBrackets(parts.join(' or '))
}

export function addTeamsAndProjectsFilterToQuery(
  query: string,
  chosen: readonly Project[],
  available: readonly Project[],
  replace = true,
): string {
  // Compares counts, so `chosen` has to be drawn from `available` without repeats.
  const isAll = chosen.length === available.length
  const text = isAll ? '' : buildTeamsAndProjectFilter(chosen, available)
  const rest = (replace ? removeTeamsAndProjectsFilterFromQuery(query) : query) ?? ''
  // A rest of `true` adds no condition, so the clause can stand alone.
  if (text) return rest && rest !== 'true' ? `(${text}) and (${rest})` : text
  if (isAll && !rest) return 'true'
  return !chosen.length && rest === 'true' ? '' : rest
}

/** With `dropAll`, a rest that asks for every card is none. */
export function removeTeamsAndProjectsFilterFromQuery(query: string, dropAll = false): string | null {
  if (!query) return query
  const rest = query.replace(restriction, '').trim()
  if (dropAll && ['true', '(true)'].includes(rest)) return null
  return rest === query.trim() ? query : withoutBrackets(rest)
}

export function getProjectsAndTeamsTitlesFromQuery(query: string): { team?: string; projects?: string[] }[] {
  const [text] = restriction.exec(query) ?? []
  if (!text) return []
  // Groups are cut out before the lone names are read, or their teams would also be listed as
  // chosen whole.
  const groups = new RegExp(teamGroup, 'g')
  const others = text.replace(groups, '')
  return [
    ...(text.match(groups) ?? []).map((group) => ({
      team: namesIn(group, team)[0],
      projects: namesIn(group, project),
    })),
    ...namesIn(others, team).map((name) => ({ team: name })),
    { projects: [...new Set(namesIn(others, project))] },
  ]
}

/** A query that names no workspace spans all. */
export function getSelectedProjectsFromQuery(query: string, available: readonly Project[]): Project[] {
  const entries = getProjectsAndTeamsTitlesFromQuery(query)
  if (!entries.length && query) return [...available]
  return entries.flatMap(({ team: name, projects: titles = [] }) => {
    const isNamed = ({ title }: Project) => titles.includes(title)
    if (name === undefined) return available.filter(isNamed)
    const own = services.orgStore
      .query({ name })
      .toArray()
      .flatMap((org) => projectsOfOrg(org, available))
    // A team without titles stands for its unarchived workspaces.
    return titles.length ? own.filter(isNamed) : own
  })
}
