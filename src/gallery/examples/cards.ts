/*
 * Builds an invented workspace and the cards that show what a tile can look like. Its constants
 * refer to each other by id, so people, fields, models, groups and cards have to change together.
 * `fillStores` puts project, models, groups and states into the stores, and `standInForBoard`
 * replaces the services around a tile and reports what a tile asks for through `said`.
 * `exampleCards` then stores one card for each entry of `kinds`, while `boardCards` makes variants
 * of the same entries without storing them.
 */
import { createMemoryHistory, createRouter } from 'vue-router'
import '@/app/attributes'
import '@/app/card'
import '@/app/card-groups'
import '@/app/card-models'
import { inGroup, makeCard, makeGroup, makeProject } from '@/app/card/store/fixtures'
import '@/app/common'
import dayjs from '@/app/common/dates/dayjs'
import '@/app/main'
import '@/app/org'
import '@/app/project'
import '@/app/project-roles'
import { replaceService, services } from '@/app/registry'
import type { Attribute, Card, CardModel, FieldValue } from '@/services/records'

/**
 * The encoding is needed because the drawings contain `#fff` and quotes: a bare `#` would end the
 * data in a URL and start a fragment.
 */
const svg = (content: string) => `data:image/svg+xml,${encodeURIComponent(content)}`

/**
 * The sun's hue is 35 degrees further round than the sky's, so `picture(195)` has a sky of 195 and
 * a sun of 230. CSS wraps hues beyond 360.
 */
const picture = (hue: number) =>
  svg(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 160">
    <rect width="320" height="160" fill="hsl(${hue} 45% 82%)"/>
    <circle cx="238" cy="52" r="26" fill="hsl(${hue + 35} 80% 92%)"/>
    <path d="M0 160 90 62l64 66 50-44 116 76z" fill="hsl(${hue} 38% 56%)"/></svg>`)

/**
 * Ids start at 1 and array indexes at 0, so `people[2]` is Chloé with id 3. The initials come from
 * the first two words, so a name of one word would throw here.
 */
export const people = ['Amal Haddad', 'Bruno Costa', 'Chloé Martin', 'Dmitri Orlov'].map(
  (display_name, index) => ({
    id: index + 1,
    username: display_name.split(' ')[0].toLowerCase(),
    display_name,
    avatar: svg(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 40 40">
    <rect width="40" height="40" fill="hsl(${index * 85 + 15} 45% 42%)"/>
    <text x="20" y="26" font-family="sans-serif" font-size="16" fill="#fff" text-anchor="middle">
      ${display_name[0]}${display_name.split(' ')[1][0]}</text></svg>`),
  }),
)

/**
 * Id 1 is repeated in `used_by` of the group type and in the link of the kind "Mirror", and the
 * slug is the one in the address that `standInForBoard` opens.
 */
const project = makeProject(1, {
  slug: 'spring',
  title: 'Spring launch',
  user_permissions: [{ object_type: 'card', project_id: null, object_id: null, actions: ['EDIT'] }],
})

const field = (id: number, type: Attribute['type'], name: string): Attribute => ({ id, type, name })
/**
 * `value` finds a field's name by position, so ids have to run from 1 without gaps and in this
 * order.
 */
const fields = [
  field(1, 'members', 'Owner'),
  field(2, 'date', 'Due date'),
  field(3, 'number', 'Estimate'),
  field(4, 'bool', 'Approved'),
  field(5, 'url', 'Website'),
  field(6, 'labels', 'Tags'),
  field(7, 'files', 'Files'),
  field(8, 'content', 'Notes'),
  field(9, 'indicators', 'Signs'),
  field(10, 'text', 'Customer'),
]
/**
 * The colours cover none, a light one and a dark one. Id 99 has to stay out of this list, as the
 * kind "Hidden type" refers to it.
 */
const models: Partial<CardModel>[] = [
  { id: 1, name: 'Bug', indicator: 'bug', card_color: null },
  { id: 2, name: 'Idea', indicator: 'lightbulb', card_color: '#fdf0cf' },
  { id: 3, name: 'Milestone', indicator: 'flag', card_color: '#24506b' },
  { id: 4, name: 'Task', indicator: 'rocket', card_color: null },
]

const titles = ['Design', 'Engineering', 'Press', 'Shops', 'Legal', 'Photography', 'Translation', 'Web']
const colors = ['#c2577a', '#5b7db1', '#7b5ea7', '#e2b93b', '#8a8f98', '#4f9d69', '#bde0d5', null]
/**
 * `titles` and `colors` are matched by position: group 1 is Design in `#c2577a`, and group 8 is
 * Web, whose colour is null. The `type_id` is that of the type "Team" in `fillStores`.
 */
const groups = titles.map((title, index) => makeGroup(index + 1, { title, color: colors[index], type_id: 2 }))

/** Fills the stores with the workspace that all example cards are from. */
export function fillStores(): void {
  const { cardGroupStore, cardGroupTypeStore, cardModelStore, cardStateStore, projectStore } = services
  // This comes before the first upsert, so that no example is stored while the setting is still
  // on.
  for (const store of [cardGroupStore, cardGroupTypeStore, cardModelStore, cardStateStore, projectStore])
    store.enableLocalStorage = false
  // No card is written here, but `exampleCards` uses this store later.
  services.cardStore.enableLocalStorage = false
  projectStore.upsert(project)
  // The fields are passed on a copy, which leaves `project` itself as it was stored one line
  // above.
  cardModelStore.upsertMany(projectStore.getBaseModels({ ...project, attributes: fields }))
  cardModelStore.upsertMany(models)
  cardGroupTypeStore.upsert({ id: 2, name: 'Team', used_by: [1] })
  cardGroupStore.upsertMany(groups)
  cardStateStore.upsertMany([
    { id: 'undecided', label: 'Undecided', icon: null, finished: false },
    { id: 'in_progress', label: 'In Progress', icon: 'play', finished: false },
    { id: 'waiting', label: 'Waiting', icon: 'pause', finished: false },
    { id: 'completed', label: 'Completed', icon: 'check-square-o', finished: true },
    { id: 'dropped', label: 'Dropped', icon: 'times', finished: true },
  ])
}

/** Tiles stand alone here: what they ask of the board around them is answered in its place. */
export function standInForBoard(said: (what: string) => void): void {
  // Called with the wording first, it returns the function that serves as the service's method. An
  // argument without a title, such as an id, is reported as it is; an empty title stays empty,
  // because `??` replaces only null and undefined. The promise is there for callers that wait.
  const say =
    (what: string) =>
    (card: unknown): Promise<void> => {
      said(`${what} ${(card as Card).title ?? (card as string)}`)
      return Promise.resolve()
    }
  const component = { render: () => null }
  const routes = [
    { name: 'inbox', path: '/inbox', component },
    { name: 'project', path: '/p/:projectId', component },
    { name: 'project_board', path: '/p/:projectId/:cardRef', component },
  ]
  // With a history in memory, links can be followed without changing the address of the page
  // around the examples.
  const router = createRouter({ history: createMemoryHistory(), routes })
  // The navigation is not awaited, so the route may still be the initial one when this function
  // returns.
  void router.push('/p/spring')
  replaceService('router', router)
  replaceService('cardModal', { open: say('Opened'), load: say('Loaded') })
  replaceService('cardActions', {
    update(card, changes, done) {
      setTimeout(() => done?.(services.cardStore.update(card, changes)), 600)
    },
    toggleMarkAsCompleted(card) {
      // Worked out once before the update, so that both values in it agree. Going back leads to
      // "waiting" whatever the state was before: "in_progress" becomes "completed" and then
      // "waiting".
      const finished = !card.finished
      services.cardStore.update(card, { finished, state: finished ? 'completed' : 'waiting' })
    },
  })
  replaceService('boardContext', {
    isActive: () => true,
    top: () => ({ searchFailed: false }) as never,
    // Any project but the one from this module counts as not active.
    isActiveProject: (id) => id === project.id,
    areArchivedIncluded: () => false,
    hasGroupTypeGroupBy: () => -1 as never,
    areAllDescendantsIncluded: () => false,
    listedOn: () => () => true,
    matchCard: () => true,
  })
  replaceService('storePushUpdater', { isUpToDate: () => true })
  replaceService(
    'cardActionsMenuFactory' as never,
    { get: () => ({ config: [{ label: 'View card' }] }) } as never,
  )
}

/**
 * Counted from today, so `day(-4)` is in the past whenever the page is opened. `kinds` calls it
 * while the module loads, so the dates stay put on a page that is left open past midnight.
 */
const day = (days: number) => dayjs().add(days, 'day').format('YYYY-MM-DD')
/**
 * Ids are one ahead of positions: `value(10, …)` takes its name from `fields[9]`, "Customer".
 */
const value = (id: number, value: unknown) => ({ id, name: fields[id - 1].name, value }) as FieldValue
/**
 * `inTeams(1, 6)` puts a card into Design and Photography; the 2 is the id of the type "Team".
 */
const inTeams = (...ids: number[]) => ids.map((id) => inGroup(id, 0, 2))
/**
 * Ids become strings here while `ref` keeps its type, so the second step is `{ id: '90', title:
 * 'Packaging', ref: 90 }`.
 */
const path = [project.top_level_card, { id: 90, title: 'Packaging', ref: 90 }].map(({ id, title, ref }) => ({
  id: String(id),
  title,
  ref,
}))

/**
 * Takes positions in `people`, not ids: `owners(0, 2)` stands for Amal and Chloé, whose ids are 1
 * and 3.
 */
const owners = (...indexes: number[]) =>
  value(
    1,
    indexes.map((index) => people[index]),
  )

/** What tiles have to cope with, each under the name of what it shows. */
const kinds: Record<string, Partial<Card>> = {
  Plain: { title: 'Order the samples' },
  'With everything': {
    title: 'Photo shoot in the old mill',
    model_id: 4,
    state: 'in_progress',
    nb_comments: 4,
    nb_children: 5,
    nb_finished_children: 2,
    nb_completed_pct: 40,
    groups: inTeams(1, 6),
    image_cover_url: picture(195),
    attributes: [owners(0, 2), value(2, { end: day(2) }), value(3, 8), value(4, true), value(7, [1, 2])],
  },
  'Coloured type': { title: 'A lamp that knows the tide', model_id: 2, nb_comments: 1, groups: inTeams(4) },
  'Dark type': {
    title: 'Lamps are in the shops',
    model_id: 3,
    state: 'waiting',
    groups: inTeams(3, 4),
    attributes: [owners(1), value(2, { end: day(12) })],
  },
  Overdue: {
    title: 'Send the press kit',
    model_id: 4,
    attributes: [owners(3), value(2, { start: day(-9), end: day(-4) }), value(10, 'Harbour Press')],
  },
  'Colour strips': {
    title: 'Check the translations',
    attributes: [
      value(6, [
        ['German', '#e2b93b'],
        ['French', '#5b7db1'],
      ]),
      value(5, ['Catalogue', 'https://example.com']),
      value(9, [['heart', '#c2577a'], 'bolt']),
      value(8, 'Some notes'),
    ],
  },
  Finished: {
    title: 'Choose the glass',
    state: 'completed',
    finished: true,
    nb_comments: 12,
    groups: inTeams(1),
    attributes: [owners(1)],
  },
  Archived: { title: 'Radio advertisement', is_archived: true, groups: inTeams(3) },
  'Own board': { title: 'Packaging', board_created: true, nb_children: 14, nb_finished_children: 9 },
  'Below another card': { title: 'Fold a box out of one sheet', path },
  'From a request form': { title: 'My lamp hums', model_id: 1, from_request: { form_id: 1, token: '' } },
  Mirror: { title: 'Landing page', is_link: true, link: { id: 20, project_id: 1 }, state: 'in_progress' },
  'Broken link': { title: 'Leaflet for the trade fair', is_link: true, broken_link: true },
  'Hidden type': { title: 'Offer from the printers', model_id: 99 },
  'Being created': { title: 'Just typed', ref: undefined, _temp: true },
  'Created offline': { title: 'Typed in the train', ref: undefined, _temp: true, offline: '1' },
  'No title': { title: '', groups: inTeams(2) },
  'Long title': {
    title:
      'Find out whether Donaudampfschifffahrtselektrizitätenhauptbetriebswerkbauunterbeamtengesellschaft still answers letters, and if so, ask for the drawings of the first lamp, the one that hung in the harbour office until the storm',
    nb_comments: 120,
    attributes: [
      owners(0, 1, 2, 3),
      value(10, 'Harbour Press and the other people who asked about the lamp'),
    ],
  },
  'Right to left': {
    title: 'اختيار الزجاج للمصباح الجديد (Halo 2)',
    model_id: 4,
    state: 'in_progress',
    groups: inTeams(1),
    attributes: [owners(0)],
  },
  'Thirty labels': {
    title: 'Everybody wants to have a say',
    groups: Array.from({ length: 30 }, (_, index) => inTeams(1 + (index % 8))).flat(),
    attributes: [owners(0, 1, 2, 3)],
  },
}

/** All kinds, stored, with five cards below the one that has everything. */
export function exampleCards(): [kind: string, card: Card][] {
  const { cardStore } = services
  // Ids follow the order of `kinds`, from 100 for "Plain". They stay clear of the cards from 200
  // on as long as there are at most a hundred kinds.
  const cards = Object.entries(kinds).map(([kind, fields], index): [string, Card] => [
    kind,
    cardStore.upsert(makeCard(100 + index, fields)),
  ])
  // The kind is looked up by its name, so renaming it in `kinds` would make this line throw.
  cardStore.lock(cards.find(([kind]) => kind === 'Being created')![1])
  // Taken by position: "With everything" has to remain the second entry of `kinds`.
  const parent = cards[1][1]
  const below = [
    'Pack the tripods',
    'Ask the miller for the key',
    'Choose the hands',
    'Borrow a softbox',
    'Lunch',
  ]
  below.forEach((title, index) => {
    // Two of the five are finished, which is what the parent states in its own literals: 5
    // children, 2 finished, 40 percent. Nothing here recalculates these numbers.
    const finished = index < 2
    const fields = {
      title,
      finished,
      state: finished ? 'completed' : 'undecided',
      parent_id: parent.id,
    } as const
    cardStore.upsert(makeCard(200 + index, { ...fields, attributes: index === 3 ? [owners(1)] : [] }))
  })
  return cards
}

/** Cards as they are on a busy board. */
export function boardCards(count: number): Card[] {
  // Each name has to be a key of `kinds`, or reading its title below would throw. The list repeats
  // after seven cards, so index 7 is "Plain" again.
  const common = ['Plain', 'With everything', 'Coloured type', 'Overdue', 'Finished', 'Plain', 'Dark type']
  return Array.from({ length: count }, (_, index) => {
    const fields = kinds[common[index % common.length]]
    // The index keeps titles apart, as in "Order the samples 0". The null comes after the spread
    // so that it removes the cover of "With everything". The examples in `workspaces.ts` store
    // cards under the same ids, so these would collide with them if they were stored too.
    return makeCard(1000 + index, { ...fields, title: `${fields.title} ${index}`, image_cover_url: null })
  })
}
