import type { Card, CardGroup, CardGroupMembership, Project } from '@/services/records'

/** Small records for tests. */
export const makeCard = (id: number, fields: Partial<Card> = {}): Card => ({
  id,
  ref: id,
  title: `Card ${id}`,
  project_id: 1,
  parent_id: 1,
  path: [],
  position: id,
  groups: [],
  attributes: [],
  model_id: null,
  state: 'undecided',
  state_alias_id: null,
  finished: false,
  is_link: false,
  board_created: false,
  nb_children: 0,
  nb_finished_children: 0,
  nb_completed_pct: 0,
  nb_comments: 0,
  image_cover_url: null,
  is_archived: false,
  is_pinned: false,
  is_template: false,
  created_at: 0,
  updated_at: 0,
  ...fields,
})

export const makeGroup = (id: number, fields: Partial<CardGroup> = {}): CardGroup => ({
  id,
  title: `Group ${id}`,
  description: null,
  color: null,
  icon: null,
  type_id: 1,
  scope: 'card',
  parent_id: 1,
  position: 1,
  is_archived: false,
  is_active: false,
  start_date: null,
  end_date: null,
  show_flow_indicator: false,
  always_show_description: false,
  is_creation_hidden: false,
  card_state: null,
  default_card_model_id: null,
  auto_assign_user: null,
  max_cards_limit: null,
  validation_rule: null,
  nb_cards: 0,
  nb_finished_cards: 0,
  progress: 0,
  has_actions: false,
  ...fields,
})

export const inGroup = (id: number, position: number, type_id = 1): CardGroupMembership => ({
  id,
  position,
  type_id,
  title: `Group ${id}`,
})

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
