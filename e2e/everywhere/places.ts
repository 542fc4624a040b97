/*
 * Describes as data which places are visited, by whom, and what is opened in them. For each place
 * `walk` resolves the route, goes to it behind `/#`, waits for `shows`, visits the `panels` and
 * then tries the `opens`. Routes that depend on an id or a token are functions, called only when
 * the walk gets there, so a view or share they create exists from that moment on. They ask the
 * server as Ada even in a stranger's tour, because `askAs` is independent of who is signed in on
 * the page.
 */
import type { BoardPayload, Card, RequestForm } from '../../src/services/records'
import type { AskAs } from '../fixture'
import type { Person } from '../site'

/**
 * One stop of a tour. Without `panels` the place itself is looked at once; with them, each entry
 * is looked at instead, after a click that must leave it marked with `aria-current`. The name
 * labels the stop in failure messages.
 */
export interface Place {
  name: string
  /** Asked of the server where the sample data have no fixed address. */
  route: string | ((askAs: AskAs) => Promise<string>)
  /** Selects something that is there only when the place has come. */
  shows: string
  /** Selects the entries of a menu. Each leads to a place too, so a new panel is visited without a word here. */
  panels?: string
  /** Menus and dialogs, each as the names of the buttons that lead to it. */
  opens?: Opening[]
  /** What a phone has in place of the above. */
  phone?: Pick<Place, 'panels' | 'opens'>
}

/**
 * The buttons are pressed in order, each in the topmost layer. In "More options", "Make this card
 * recurring" the second is thus sought in the menu that the first opened. Strings must match the
 * whole name, so a pattern serves where part of it varies. Afterwards Escape closes layers until
 * only as many remain as the place had by itself.
 */
export type Opening = (string | RegExp)[]

/**
 * Becomes a single test, so its places share one page and one sign-in and are visited in the order
 * given.
 */
export interface Tour {
  /** Without one, a stranger. */
  person?: Person
  places: Place[]
}

/**
 * Finds a view by its name on a board. The result has the shape that `POST /share` takes as its
 * body, while `onBoard` needs only `object_id`. A name that the board lacks throws here, before
 * any navigation.
 */
async function viewOf(askAs: AskAs, slug: string, name: string) {
  const { id: project_id, views } = await askAs<BoardPayload>('ada', `GET /projects/${slug}/board`)
  return { project_id, object_type: 'view', object_id: views!.find((view) => view.name === name)!.id }
}

/**
 * Builds the stop for one view of a board. If "Calendar" had the id 7, its route would be
 * `/p/spring-launch?view=7`.
 */
const onBoard = (name: string, shows: string, slug = 'spring-launch'): Place => ({
  name: `the view "${name}"`,
  route: async (askAs) => `/p/${slug}?view=${(await viewOf(askAs, slug, name)).object_id}`,
  shows,
})

/**
 * Saves a new view for Ada whenever its route is resolved, and opens that view by its id. The
 * views pile up during a tour and last until the data are reset for the next test.
 */
const across = (mode: string, shows: string): Place => ({
  name: `${mode} across workspaces`,
  async route(askAs) {
    // Only `mode` differs between calls, so the modes are compared on the same selection and
    // grouping.
    const view = {
      name: 'Open cards',
      mode,
      filter: 'state!=done',
      filter_scopes: [['projects', 1, 2]],
      group_by: [{ type: 'projects' }],
    }
    return `/search?v=${(await askAs<{ id: number }>('ada', 'POST /views', view)).id}`
  },
  shows,
})

/**
 * Unlike `viewOf`, this looks among the views that belong to no single board. It takes the first
 * with that name and throws if there is none.
 */
async function savedView(askAs: AskAs, name: string): Promise<string> {
  const views = await askAs<{ id: number; name: string }[]>('ada', 'GET /views')
  return `/search?v=${views.find((view) => view.name === name)!.id}`
}

/**
 * Takes the first form in the list, and throws if the list is empty. The stranger's tour expects
 * "Help us find it" there, so that form has to stay first in the sample data.
 */
async function form(askAs: AskAs): Promise<string> {
  const [{ slug }] = await askAs<RequestForm[]>('ada', 'GET /projects/support-desk/request-forms')
  return `/f/${slug}`
}

/**
 * Finds the first card that came from a request and opens it by its token. The tour expects "Being
 * solved" on that page, so a change in the order or state of the sample cards can break it.
 */
async function request(askAs: AskAs): Promise<string> {
  const cards = await askAs<Card[]>('ada', 'GET /projects/support-desk/cards')
  return `/r/${cards.find(({ from_request }) => from_request)!.from_request!.token}`
}

/**
 * Creates a share of the view "Board" and opens it by the token in the answer, which a stranger
 * can use without signing in.
 */
async function share(askAs: AskAs): Promise<string> {
  const view = await viewOf(askAs, 'spring-launch', 'Board')
  return `/share/${(await askAs<{ token: string }>('ada', 'POST /share', view)).token}`
}

/**
 * Asks for a tile inside a column, so that cards drawn in another mode don't count as a board.
 */
const tile = '.kanban-column .card-tile'
/**
 * Spread into a place, this gives both `shows` and `panels`. `inSidebar` gives only the panels, so
 * those places bring their own `shows`.
 */
const inDialog = { shows: '.panel-body', panels: '.panel-menu button' }
const inSidebar = { panels: '.nav-sidebar.mod-page .nav-sidebar-content button' }
/**
 * "More options" is pressed again in the second row because the walk closes the menu between
 * openings. The last row begins with a button whose name has four digits, a dash and four digits
 * at the end, which fits a range between two dates with years.
 */
const ofCard: Opening[] = [
  ['More options'],
  ['More options', 'Make this card recurring'],
  [/^Options of the field Owner/, 'Options'],
  [/Ben Okafor Add$/],
  [/\d{4} - .*\d{4}$/, /Hours$/],
]

/**
 * The keys end up in the test titles. `shows` takes any Playwright selector, so `text=` and
 * `role=` stand beside CSS. A phone reaches the board's menu through "Board menu", and has the
 * card looked at as a whole instead of panel by panel.
 */
export const tours: Record<string, Tour> = {
  'the pages of a member': {
    person: 'ada',
    places: [
      { name: 'the inbox', route: '/inbox', shows: '.inbox-feed' },
      { name: 'an organisation', route: '/o/acme', shows: '.team-tile', opens: [['Invite']] },
      { name: 'its workspaces', route: '/o/acme/projects', shows: '.project-tile' },
      { name: 'its members', route: '/o/acme/members', shows: 'text=10 members' },
      { name: 'a team', route: '/o/acme/design', shows: '.project-tile' },
      { name: "the team's members", route: '/o/acme/design/members', shows: 'text=Chiara Conti' },
      { name: 'the templates of a tag', route: '/templates/product', shows: '.template-library-tile' },
      { name: 'the templates, for want of a workspace', route: '/p', shows: 'text=Import from spreadsheet' },
      { name: 'a wrong address', route: '/nowhere', shows: 'text=Not Found!' },
      { name: 'a wrong workspace', route: '/p/nowhere', shows: '.board-page .page-notice' },
      { name: 'the dashboard of all organisations', route: '/all', shows: '.project-tile' },
      { name: 'the account', route: '/account', shows: '.account-body', ...inSidebar },
      { name: 'the empty screen of signing out', route: '/logout', shows: 'main.app:not(:has(*))' },
      { name: 'a new organisation', route: '/dashboard#create-org', shows: 'text=Name:' },
    ],
  },
  'the modes of a board': {
    person: 'ada',
    places: [
      {
        ...onBoard('Board', tile),
        opens: [['Spring launch'], ['Filters'], ['Settings: Ideas', 'Automations']],
        phone: { opens: [['Board menu'], ['Settings: Ideas', 'Automations']] },
      },
      onBoard('By team', '.card-tile'),
      onBoard('What I must do', '.list-view .card-tile'),
      onBoard('Everything', '.table-view-row'),
      onBoard('Calendar', '.card-event'),
      onBoard('Road to launch', '.timeline'),
      onBoard('How far are we?', '.report canvas'),
      onBoard('What happened', 'text=Two offers are in'),
      onBoard('Hours', 'text=Total over the period'),
      onBoard('Files', 'text=Data sheet.pdf'),
      onBoard('Forms', 'text=Ask us anything', 'support-desk'),
      onBoard('Bug report', 'text=Help us find it', 'support-desk'),
    ],
  },
  'the modes across workspaces': {
    person: 'ada',
    places: [
      { name: 'a search', route: '/search?q=lamp', shows: 'text=Lend lamps to libraries?' },
      across('kanban', tile),
      across('list', '.list-view .card-tile'),
      across('table', '.table-view-row'),
      across('calendar', '.calendar-title'),
      across('timeline', '.timeline'),
      { name: 'a dashboard', route: (askAs) => savedView(askAs, 'At a glance'), shows: '.report canvas' },
    ],
  },
  'a card and the settings of its workspace': {
    person: 'ada',
    places: [
      {
        name: 'a card',
        route: '/p/spring-launch#1',
        shows: '.card-view',
        panels: '.panel-tab > [aria-current]',
        opens: ofCard,
        phone: { panels: undefined },
      },
      { name: 'a card as a board', route: '/p/spring-launch/1', shows: '.card-tile' },
      {
        name: 'the workspace settings',
        route: '/p/support-desk#settings',
        ...inDialog,
        opens: [
          ['Members & access', 'Add members'],
          ['Card types', "Edit the workspace's fields"],
          ['Emailing', 'Add'],
        ],
      },
    ],
  },
  'the settings of an organisation': {
    person: 'ada',
    places: [
      {
        name: 'the organisation settings',
        route: '/o/acme#options',
        ...inDialog,
        opens: [['Workspace roles', 'Create']],
      },
    ],
  },
  'the console': {
    person: 'hugo',
    places: [
      { name: 'the console', route: '/admin', shows: '.admin-page', ...inSidebar },
      { name: 'the users', route: '/admin#users', shows: 'text=Add new user', opens: [['Add new user']] },
      {
        name: 'a user',
        route: '/admin#users/2',
        shows: 'text=Impersonate',
        panels: '.admin-user > nav button',
      },
      { name: 'the limits of an organisation', route: '/o/acme#admin', shows: '.panel-body' },
    ],
  },
  'the first steps': {
    person: 'ines',
    places: [{ name: 'the welcome', route: '/onboarding', shows: 'text=Full name:' }],
  },
  'the pages of a stranger': {
    places: [
      { name: 'the home screen', route: '/', shows: 'role=button[name="Login"]' },
      { name: 'a form', route: form, shows: 'text=Help us find it' },
      { name: 'a request', route: request, shows: 'text=Being solved' },
      { name: 'a shared view', route: share, shows: tile },
    ],
  },
}
