/*
 * Checks how the hub divides a user's workspaces into favourites, teams and the rest, and in which
 * order they are sorted. The first test loads ada's workspaces from the fixtures and places them
 * in the app context by hand, since joinedLists looks there for the organisation; the second sorts
 * three made-up records.
 */
import { expect, test } from 'vitest'
import { signIn } from '@/app/project/fixtures'
import { replaceService, services } from '@/app/registry'
import type { Project } from '@/services/records'
import { joinedLists } from './joinedLists'
import { sortProjects } from './projectSorts'

const titles = (projects: Project[]) => projects.map(({ title }) => title)

test('each workspace of the user stands in one list of the hub', async () => {
  const { cardStore, projectStoreLoader } = services
  replaceService('currentUser', { is_morvane_admin: false })
  await signIn('ada')
  const { organizations } = await projectStoreLoader.loadForUser(null)
  const [{ id }, workspaces] = organizations.find(([{ slug }]) => slug === 'acme')!
  const acme = services.orgStore.get(id)
  const pinnedCardStore = cardStore.scoped({ is_pinned: true })
  replaceService('appContext', { organizations: [[acme, workspaces]], pinnedCardStore })

  const plain = joinedLists(acme, false)
  expect(titles(plain.favoriteProjects)).toEqual(['Spring launch'])
  expect(titles(plain.joinedProjects)).toEqual(expect.arrayContaining(['Support desk', 'Brand refresh']))
  // The first is already among the favourites, and a workspace must not stand in two lists.
  for (const title of ['Spring launch', 'Event plan', 'Autumn trade fair']) {
    expect(titles(plain.joinedProjects)).not.toContain(title)
  }

  const grouped = joinedLists(acme, true)
  expect(grouped.joinedTeams.map(({ team, projects }) => [team.name, ...titles(projects)])).toEqual([
    ['Design', 'Brand refresh'],
    ['Logistics', 'Warehouse move'],
  ])
  // Grouping moves workspaces with a team out of this list: 'Brand refresh' now stands under
  // Design, and only those without a team remain.
  expect(grouped.joinedProjects).toEqual(plain.joinedProjects.filter(({ team }) => !team))
  // The app context holds no organisation 99, and that gives empty lists, not an error.
  expect(joinedLists({ id: 99 }, true).joinedProjects).toEqual([])
})

test.each([
  ['title', 'a2 A10 b'],
  ['-title', 'b A10 a2'],
  ['-created_at', 'A10 b a2'],
  ['-last_activity_at', 'a2 b A10'],
] as const)('sorted by %s', (key, order) => {
  // Digits compare as numbers, so a2 comes before A10. The record a2 has no creation date and
  // counts as oldest, which puts it last under '-created_at'.
  const projects = [
    { title: 'b', created_at: '2024-02-01', last_activity_at: 2 },
    { title: 'A10', created_at: '2024-03-01', last_activity_at: 1 },
    { title: 'a2', last_activity_at: 3 },
  ] as Project[]
  expect(titles(sortProjects(projects, key)).join(' ')).toBe(order)
})
