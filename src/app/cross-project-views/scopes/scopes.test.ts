/*
 * Checks that a choice of workspaces survives being written as filter scopes and as query text and
 * read back from both. The workspaces come from `testWorkspaces`, whose import also starts the
 * services and fills the stores that these functions look into; `fake-indexeddb` is loaded ahead
 * of it.
 */
import 'fake-indexeddb/auto'
import { expect, test } from 'vitest'
import { services } from '@/app/registry'
import type { FilterScope, Project } from '@/services/records'
import { workspaces } from '../testWorkspaces'

const { cardsViewsNavUtils: utils } = services
const { launch, desk, news, notes, band } = workspaces
/**
 * Has the archived `past` in it: Acme still counts as chosen whole with `launch` and `desk`, as
 * `projectsOfOrg` leaves archived ones out.
 */
const all = Object.values(workspaces)
const ids = (projects: Project[]) => projects.map(({ id }) => id).sort()

test.each<[Project[], FilterScope[], string]>([
  [
    [notes, launch, desk],
    [
      ['org', 5],
      ['projects', 5],
    ],
    'team="Acme" or project="Notes"',
  ],
  [[desk], [['projects', 2]], 'team="Acme" and (project="Desk (old)")'],
  [
    [launch, news],
    [['projects', 3, 1]],
    String.raw`(team="The \"Press\"" and (project="News\" or true")) or (team="Acme" and (project="Launch"))`,
  ],
  [[notes, band], [['projects', 5, 6]], 'project="Notes" or project="Band"'],
])('choice %# is written as scopes and into a query, and read from both', (chosen, scopes, text) => {
  // Numeric groups come in rising order, so `[launch, news]` gives the ids 3, 1: organisation 3
  // goes before 5.
  expect(utils.buildTeamsAndProjectFilterScopes(chosen, all)).toEqual(scopes)
  expect(ids(utils.getSelectedProjectsFromFilterScopes(scopes, all))).toEqual(ids(chosen))

  // Starts with another restriction, to show that it is replaced and not added to.
  const query = utils.addTeamsAndProjectsFilterToQuery('(project="Guest") and (@me or #bug)', chosen, all)
  expect(query).toBe(`(${text}) and (@me or #bug)`)
  expect(ids(utils.getSelectedProjectsFromQuery(query, all))).toEqual(ids(chosen))
  expect(utils.removeTeamsAndProjectsFilterFromQuery(query)).toBe('@me or #bug')
})

test.each<[FilterScope[] | null, number[]]>([
  [null, []],
  [[['user', 1]], [1, 2, 5]],
  [[['user', 2]], []],
  [
    [
      ['org', 5],
      ['projects', 1],
    ],
    [1, 2],
  ],
  [[['projects', 3, 99]], []],
  [[['project', 3]], [3]],
])('the scopes %j name the workspaces %j', (scopes, expected) => {
  // `news`, with the id 3, isn't offered here: `projects` drops it, while `project` finds it in
  // the store.
  expect(ids(utils.getSelectedProjectsFromFilterScopes(scopes, [launch, desk, notes]))).toEqual(expected)
})

test('a query without a restriction spans all workspaces, and none spans none', () => {
  expect(utils.getSelectedProjectsFromQuery('state=done', all)).toEqual(all)
  expect(utils.getSelectedProjectsFromQuery('', all)).toEqual([])
  expect(utils.addTeamsAndProjectsFilterToQuery('', all, all)).toBe('true')
  expect(utils.addTeamsAndProjectsFilterToQuery('true', [], all)).toBe('')
})
