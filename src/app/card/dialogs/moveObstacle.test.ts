/*
 * Checks which targets `moveObstacle` turns down, for cards and for whole workspaces, with one
 * table row for each case.
 */
import { expect, it } from 'vitest'
import type { Card, Project } from '@/services/records'
import type { BrowserChoice } from '../pickers/choice'
import { moveObstacle } from './moveObstacle'

/**
 * Without a parent, a card stands for its whole workspace, and moving it moves the workspace.
 */
const main = { id: 1, parent_id: null } as Card
/**
 * Ids in a path are strings while card ids are numbers, so a comparison without conversion would
 * miss the case of a card below.
 */
const card = { id: 2, parent_id: 1, path: [{ id: '1' }] } as Card
const below = { id: 3, parent_id: 2, path: [{ id: '1' }, { id: '2' }] } as Card
const acme = { id: 7, type: 'org' } as const
const inTeam = { owner: acme, team: { id: 4 } } as Project
/**
 * The user has the same id as the organisation, so that the type alone can tell the two owners
 * apart.
 */
const personal = { owner: { id: 7, type: 'user' }, team: null } as Project
const team = (id: number) => ({ id, name: 'Team' })

it.for<[string, Card, Project, Partial<BrowserChoice>, ReturnType<typeof moveObstacle>]>([
  ['a card to its board', card, inTeam, { card: main }, undefined],
  ['a card to itself', card, inTeam, { card }, 'inside itself'],
  ['a card to one below it', card, inTeam, { card: below }, 'inside itself'],
  ['a card to a new workspace beside its own', card, inTeam, { team: team(4) }, undefined],
  ['a workspace to its team', main, inTeam, { team: team(4) }, 'there already'],
  ['a workspace to another team', main, inTeam, { team: team(5) }, undefined],
  ['a workspace out of its team', main, inTeam, {}, undefined],
  ['a personal workspace to its place', main, personal, { org: { id: -1, type: 'user' } }, 'there already'],
  ["a personal workspace to an organisation with the user's id", main, personal, {}, undefined],
])('%s', ([, moved, home, choice, obstacle]) => {
  // A row overrides this default choice: a new workspace of the organisation, outside any team.
  // For `main` in team 4, an empty row thus means leaving the team, which is allowed.
  expect(moveObstacle(moved, home, { org: acme, project: null, card: { id: 'new' }, ...choice })).toBe(
    obstacle,
  )
})
