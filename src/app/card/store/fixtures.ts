/*
 * Builds records for tests from blank ones, with defaults that fit together. What a test passes in
 * `fields` is spread last, so it wins over the defaults; nested values are replaced as a whole,
 * not merged.
 */
import { blankCard, blankGroup } from '@/services/blankRecords'
import type { Card, CardGroup, CardGroupMembership, Project } from '@/services/records'

/** Small records for tests. */
export const makeCard = (id: number, fields: Partial<Card> = {}): Card => ({
  ...blankCard(),
  id,
  ref: id,
  title: `Card ${id}`,
  project_id: 1,
  parent_id: 1,
  path: [],
  position: id,
  is_pinned: false,
  created_at: 0,
  updated_at: 0,
  ...fields,
})

/**
 * Its title and type match those that `inGroup` gives by default for the same id, so a card's
 * membership and the group agree.
 */
export const makeGroup = (id: number, fields: Partial<CardGroup> = {}): CardGroup => ({
  ...blankGroup(),
  id,
  title: `Group ${id}`,
  type_id: 1,
  scope: 'card',
  parent_id: 1,
  position: 1,
  ...fields,
})

/**
 * For the `groups` of a card; `position` is the card's place in that group, not the place of the
 * group.
 */
export const inGroup = (id: number, position: number, type_id = 1): CardGroupMembership => ({
  id,
  position,
  type_id,
  title: `Group ${id}`,
})

/**
 * The top level card shares the project's id and has no parent. The cast lets the record do
 * without the other fields of a project, so a test that reads one has to pass it.
 */
export const makeProject = (id: number, fields: Partial<Project> = {}): Project =>
  ({
    id,
    title: `Workspace ${id}`,
    owner: { id: 5, type: 'org', name: 'Acme' },
    top_level_card: makeCard(id, { project_id: id, parent_id: null, ref: 0, position: 0 }),
    attributes: [],
    attribute_containers: [],
    use_org_attributes: false,
    ...fields,
  }) as Project
