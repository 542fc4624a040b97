/*
 * Importing this module sets up a workspace with two projects and answers for the services that
 * look things up in it. The statements depend on their order: `fillStores` comes first, then
 * projects, models, groups and cards are added, and `serve` finally registers finders over that
 * data. The finders read the `cards` array or the stores when they are called. `project` and
 * `card` are exported as starting points for the examples.
 */
import '@/app/cardModules'
import { inGroup, makeCard, makeGroup, makeProject } from '@/app/card/store/fixtures'
import '@/app/requests'
import { replaceService, services, type ServiceName } from '@/app/registry'
import '@/services'
import { ApiFailure, type OnFailure, type OnSuccess } from '@/services/apiTypes'
import type { Card } from '@/services/records'
import { delay } from '@/store/delay'
import { fillStores, people } from './cards'

type Values = Record<string, string>

/** Answers the actions of a service after a moment. What a finder throws is a refusal. */
function serve(name: ServiceName, finders: Record<string, (values: Values) => unknown>): void {
  // Each action can be called in two ways: directly with `id` and `q` in that order, or through
  // `prepare` with named values. Finders that read other names, such as `filters` or `card_id`,
  // get them only through `prepare`.
  const actions = Object.entries(finders).map(([action, find]) => {
    const prepare = (values: Values) => ({
      get(done?: OnSuccess<unknown>, failed?: OnFailure) {
        // `find` runs inside `then`, so whatever it throws turns into a rejected promise instead
        // of an exception in the caller.
        const answer = delay(150).then(() => {
          return { data: find(values), status: 200, headers: () => null }
        })
        // The response goes to the callbacks and is returned as a promise too. As both handlers
        // are in one `then`, an error thrown by `done` does not reach `failed`.
        void answer.then((response) => done?.(response.data, response), failed)
        return answer
      },
    })
    return [
      action,
      Object.assign((id: string, q: string) => prepare({ id, q }), { prepare, __name__: action }),
    ]
  })
  replaceService(name, Object.fromEntries(actions) as never)
}

// Has to run before the next lines, which read project 1 from the store.
fillStores()
const { cardGroupStore, cardGroupTypeStore, cardModelStore, cardStore, projectStore } = services

export const project = projectStore.get(1)
projectStore.update(project, {
  user_permissions: [
    { object_type: 'card_group', project_id: null, object_id: null, actions: ['MOVE_CARDS'] },
  ],
})
const catalogue = projectStore.upsert(makeProject(2, { title: 'Parts catalogue' }))
const projects = [project, catalogue]
cardStore.upsertMany(projects.map(({ top_level_card, title }) => ({ ...top_level_card, title })))

cardModelStore.updateMany(cardModelStore.query({ id: (id) => typeof id === 'number' }).toArray(), {
  used_by: [1],
})
// Id 2 is the type "Team" that `fillStores` has already stored.
cardGroupTypeStore.upsert({ id: 2, scope: 'card', singular_name: 'Team', plural_name: 'Teams' })
cardGroupTypeStore.upsert({ id: 1, name: 'Stage', scope: 'card', used_by: [1], one_group_per_card: true })
// The ids are 20 to 22, clear of the teams 1 to 8. Card 13 below is thus in Doing (21) and in the
// team Photography (6).
cardGroupStore.upsertMany(['Ideas', 'Doing', 'Done'].map((title, index) => makeGroup(20 + index, { title })))

const inBox = [1, 10].map((id) => ({ id: String(id), title: 'Packaging', ref: id }))
const parts = ['Screw', 'Washer', 'Spring', 'Lens', 'Cable']
/**
 * Card 10 states its counts itself: its two children are 11 and 12, of which 12 is finished. The
 * 5000 parts take the ids 1000 to 5999, from "Screw 1" to "Cable 5000", and belong to the second
 * project.
 */
const cards = cardStore.upsertMany([
  makeCard(10, { title: 'Packaging', board_created: true, nb_children: 2, nb_finished_children: 1 }),
  makeCard(11, { title: 'Fold a box out of one sheet', parent_id: 10, path: inBox, model_id: 2 }),
  makeCard(12, { title: 'Print the box', parent_id: 10, path: inBox, state: 'completed', finished: true }),
  makeCard(13, {
    title: 'Photograph the box',
    state: 'in_progress',
    groups: [inGroup(21, 0), inGroup(6, 0, 2)],
  }),
  makeCard(14, { title: 'Tin box', is_archived: true }),
  ...Array.from({ length: 5000 }, (_, index) =>
    makeCard(1000 + index, { title: `${parts[index % 5]} ${index + 1}`, project_id: 2, parent_id: 2 }),
  ),
])
export const card = cardStore.get(13)

/**
 * Collects the children of a card and goes deeper only where `nb_children` is not zero, so that
 * count decides whether a branch appears. Archived cards are left out. Ids are compared strictly,
 * so a number has to be asked for as a number.
 */
const outline = (parentId: unknown): object[] =>
  cards
    .filter(({ parent_id, is_archived }) => parent_id === parentId && !is_archived)
    .map(({ id, title, nb_children }: Card) => ({
      id,
      text: title,
      children: nb_children ? outline(id) : undefined,
    }))

/**
 * Compares only how many brackets open and close, not their order. `sum({Estimate})` has one of
 * each and gives its length, 15; `sum(` throws, and `serve` turns that into a refusal with status
 * 400.
 */
function compute({ q }: Values) {
  if (q.split('(').length === q.split(')').length) return { result: q.length }
  throw new ApiFailure(400, { error: 'A bracket is not closed' })
}

const org = { ...project.owner, permission: 2 }
replaceService('currentUser', { can_create_projects: true, can_create_private_projects: true })
replaceService('appContext', {
  teams: [
    { org, name: org.name },
    { org, name: `${org.name} / Design`, team: { id: 1, name: 'Design' } },
  ] as never,
})
// Models and group types are limited to those enabled in the first project, while every card
// counts as listed and matching.
replaceService('boardContext', {
  isActive: () => true,
  top: () => ({ searchFailed: false }) as never,
  getModelStore: () => cardModelStore.scopedByEnabled(project),
  getGroupTypeStore: () => cardGroupTypeStore.scopedByEnabled(project),
  getViewModeOptions: () => new Map() as never,
  areAllDescendantsIncluded: () => false,
  listedOn: () => () => true,
  matchCard: () => true,
})

serve('userService', { list_projects: () => [], list_shared_projects: () => [] })
serve('organizationsService', { list_projects: () => projects })
serve('teamsService', { list_projects: () => [project] })
serve('projectsService', { query_project: compute })
serve('cardsService', {
  get_hierarchy: ({ id }) => ({ children: outline(id) }),
  list_attribute_choices: () => people,
})
serve('searchService', {
  // Looks for the text in the titles of all cards here, archived ones and both projects included,
  // without a limit: "box" finds cards 11 to 14, and "screw" finds a thousand.
  search: ({ filters }) => cards.filter(({ title }) => title.toLowerCase().includes(filters.toLowerCase())),
})
serve('card_groupsService', {
  list_all: ({ card_id }) => cardGroupStore.query({ parent_id: card_id }).toArray(),
})
serve('project_group_typesService', { list_group_types_in_project: () => [] })
serve('project_modelsService', { list_enabled_models: () => [] })
// A membership wraps the person and takes over the person's id as its own.
serve('project_membersService', { list_members: () => people.map((user) => ({ id: user.id, user })) })
serve('project_log_typesService', { list_enabled_log_types: () => [{ id: 1, name: 'Hours', used_by: [1] }] })
serve('project_request_formsService', { list_request_forms: () => [{ id: 1, name: 'Ask for a repair' }] })
serve('vql_autocompleteService', {
  list_vql_special_card_attrs: () => [{ name: 'state', type: 'text' }],
  list_vql_functions: () => [
    { name: 'sum', doc: 'Adds up a field over all cards:\n\n```\nsum({Estimate})\n```' },
    { name: 'count', doc: 'The number of cards.' },
  ],
})
