/*
 * Runs the client's creating actions against the test server while the connection breaks, and
 * counts database rows to see that a repeat neither doubles a record nor takes somebody else's for
 * its own. The `actions` table sorts POST actions into harmless ones and creations, and `cases`
 * turns the creations into tests. Each test begins with `start`, which signs in and notes the
 * count. It then usually sets `breaks`, which the mocked `transmit` uses up on the next POST, and
 * runs the action again. The connection state and the loaded records are shared by all tests, so
 * `start` has to come first.
 */
import { expect, it, vi } from 'vitest'
import { draftOf, saveTemplate } from '@/integrations/emailing/emailTemplates'
import type { Card, CardGroup, CardModel, Project, RequestForm, StreamItem, User } from '@/services/records'
import type { resources } from '@/services/resources'
import type * as Transport from '@/services/transport'
import { session } from '@/store'
import { db } from '../../server/db'
import { as } from '../../server/testServer'
import { createOrg } from './admin/createOrg'
import { createUser } from './admin/users/userActions'
import { sendFiles } from './common/files/sendFiles'
import { Dismissed } from './common/modal'
import { clearLocal } from './common/browser/localValue'
import { madeHere } from './common/records/madeHere'
import { promised, write } from './common/records/write'
import './project-roles'
import './project-roles/withCards'
import { createWorkspace } from './project-settings/create/creation'
import { useExportTemplates } from './project-settings/export/useExportTemplates'
import { importInto } from './project-settings/import/importInto'
import { creationOf, newWebhook } from './project-settings/panels/webhooks/webhook'
import { signIn } from './project/fixtures'
import './project/withCards'
import { replaceService, services } from './registry'
import './requests/withCards'
import { requestApiKey } from './user/account/apiKeys'

type Resources = typeof resources
/**
 * Keeps the names of those actions whose `sentAs` list includes 'POST'. With `sentAs` of ['GET',
 * 'POST'], `Method` is the union of both, so 'POST' extends it and the name stays; with ['GET']
 * alone the entry becomes `never` and drops out of the union.
 */
type Posts<Actions> = {
  [Name in keyof Actions]: Actions[Name] extends { sentAs: readonly (infer Method)[] }
    ? 'POST' extends Method
      ? Name & string
      : never
    : never
}[keyof Actions]
/**
 * Joins resource and action to names such as 'cards.copy'. A resource without any POST gives
 * `never` inside the template and vanishes. As `actions` is a Record over this type, a new POST
 * action fails the type check until somebody decides there what its repeat does.
 */
type PostAction = { [Name in keyof Resources]: `${Name}.${Posts<Resources[Name]>}` }[keyof Resources]

type Harmless = 'asks' | 'sets' | 'known' | 'sends' | 'waits' | 'told'
/** Where the server has one more then, and how the client makes it. */
type Creation = [keyof typeof db | (() => unknown[]), () => Promise<unknown>]

/**
 * `start` fills these anew for each test that ada runs. The functions in `actions` must therefore
 * read them when they are called; a value taken while the table is built would still be undefined.
 */
let project: Project
let board: Card
let card!: Card
let group!: CardGroup
let form!: RequestForm
let model!: CardModel

const { cardActions, cardGroupActions, cardGroupTypeActions, cardModelActions, orgActions } = services
const acme = { id: 1, type: 'org' } as const
const home = { id: 0, type: 'user' } as const
const teamVisible = {
  is_public: false,
  public_role_id: null,
  team_members_can_observe: true,
  team_members_can_autojoin: false,
  default_org_member_role_id: null,
}
const closed = { team_members_can_observe: false, team_members_can_autojoin: true }
/**
 * `more` is spread last, so a case can replace any default, even the whole `sharing` object.
 * Leaving `place.org` to the argument lets the same call serve the user's own place and the
 * organization.
 */
const workspaceIn = (org: typeof acme | typeof home, more = {}) =>
  createWorkspace({
    place: { uuid: '', name: '', org },
    title: 'Kiln',
    color: null,
    sharing: teamVisible,
    onlyStructure: false,
    isTemplate: false,
    ...more,
  })
/**
 * A function, so that every press brings a new File, as when a user picks it again; nothing can be
 * recognized by object identity. The first line of the CSV is the heading and column 0 becomes the
 * title, so one import adds exactly one card.
 */
const sheet = () => ({
  name: 'spreadsheet',
  file: new File(['Name\nFire the kiln'], 'cards.csv'),
  mapping: { 0: { type: 'title' } } as never,
})
const emailTemplate = { ...draftOf(), name: 'Thanks', subject: 'Hello', body: 'Thank you' }

const entries: [] = []
const picked = new File(['Hot'], 'kiln.txt')
/**
 * Comments and logs lie in the same table, so a count of all its rows would mix them. The query is
 * wrapped in a function because it has to run afresh before and after the action.
 */
const inStream = (type: StreamItem['stream_type']) => () =>
  db.stream.where(({ stream_type }) => stream_type === type)

/** What the last dialog that asks for a text has begun. */
let begun: unknown
/**
 * Says yes to every question unless a test queues a refusal with `mockRejectedValueOnce`. That
 * refusal holds for a single call, after which the answer is yes again.
 */
const confirm = vi.fn(() => Promise.resolve())
replaceService('appContext', { refresh: () => Promise.resolve() })
replaceService('boardContext', { isActive: () => false })
replaceService('connectivity', { offline: false })
replaceService('swalService', {
  confirm,
  error: () => Promise.resolve(true),
  hideProcessingMessage: () => {},
  showProcessingMessage: () => {},
  makeAutoHttpErrorHandler: () => () => {},
  // Answers the dialog at once with 'Kiln' and keeps what `send` returns, since the promise of the
  // dialog itself says nothing about whether the request has ended.
  requiredInput: (_question: string, send?: (text: string) => unknown) => {
    begun = send?.('Kiln')
    return Promise.resolve('Kiln')
  },
})

/**
 * Every action that is sent as POST. An answer may get lost, and people press again. So here stands what there is one
 * more of then, or why the same request again does no harm:
 *
 * - asks: it changes nothing
 * - sets: it leaves things as the first one did
 * - known: the server knows the person or the name again
 * - sends: whoever asks again wants another message or file
 * - waits: it waits on the device, where `offlineSync` looks before it sends it again
 * - told: it cannot be found, or not at once, and the user hears that it may have arrived
 */
const actions: Record<PostAction, Harmless | Creation | Creation[]> = {
  'user.update': 'sets',
  'user.update_user_password': 'sets',
  'user.enable_two_factor_auth': 'sets',
  'user.accept_terms': 'sets',
  'user.logout_all_devices': 'sets',
  'user.mark_as_onboarded': 'sets',
  'user.mark_release_version_as_read': 'sets',
  'user.dismiss_system_message': 'sets',
  'user.create_project': ['projects', () => workspaceIn(home)],
  'user.create_api_key': [() => db.users.need(1).api_keys, requestApiKey],
  'user.contact_support': 'sends',
  'user.send_email_validation': 'sends',
  'reporting.get_project_chart_data': 'asks',
  'reporting.get_chart_data': 'asks',
  'views.create_view': [
    ['views', () => services.viewActions.createFromLocalView('Kilns', { project_id: project.id })],
    ['views', () => services.viewActions.createFromLocalView('Kilns', {})],
  ],
  'views.reorder_view': 'sets',

  'projects.create_attributes': [
    'fieldIds',
    () => cardModelActions.createAttribute(project, null, { name: 'Glaze', type: 'text' }),
  ],
  'projects.move_attribute': 'sets',
  'projects.change_owner': 'sets',
  'projects.update_project': 'sets',
  'projects.update_project_guide': 'sets',
  'projects.archive_project': 'sets',
  'projects.copy_project': ['projects', () => services.projectActions.moveTo(project, acme, null, true)],
  'projects.relocate_project_to_other_org': 'sets',
  'projects.convert_project_to_card': 'sets',
  'projects.export_project': 'sends',
  'projects.export_activities': 'sends',
  'projects.export_pii_report': 'sends',
  'projects.batch_card_actions': [
    'cards',
    () =>
      promised<void>((...ended) => cardActions.batch(project, 'copy', {}, { card_ids: [card.id] }, ...ended)),
  ],
  'project_members.join_project': 'sets',
  'project_members.leave_project': 'sets',
  'project_members.invite': 'known',
  'project_members.add_user': 'known',
  'project_group_types.create_group_type_in_project': [
    'groupTypes',
    () => cardGroupTypeActions.create({ name: 'Kiln', scope: 'project' }, null, project),
  ],
  'project_log_types.enable_log_type': 'sets',
  'project_integrations.activate_integration': [
    'projectIntegrations',
    () => services.projectIntegrationActions.activate(project, db.integrations.all()[0], {}),
  ],
  'project_recurring_cards.create_recurring_card': [
    'recurringCards',
    () =>
      services.projectTaskActions.add(card, {
        project_id: project.id,
        recurrence: 'weekly:1',
        recurring_time: '09:00:00',
      }),
  ],
  'project_request_forms.create_request_form': [
    'requestForms',
    () => services.requestFormActions.save({ project_id: project.id, name: 'Order a vase' }),
  ],
  'project_webhooks.create_webhook': [
    'webhooks',
    () => write({ send: creationOf({ ...newWebhook(), url: 'https://kiln.example' }, project.id, []) }),
  ],
  'project_export_templates.create_template': [
    'exportTemplates',
    () => {
      // `begun` is read directly after `save` returns, so `save` has to open its dialog
      // synchronously. Otherwise the test would wait for the promise of an earlier dialog, or for
      // undefined.
      useExportTemplates(project).save({ format: 'csv', attributes: ['title'] }, () => {})
      return begun as Promise<unknown>
    },
  ],
  'emailing_templates.create_email_template': [
    'emailTemplates',
    () => saveTemplate(project.id, { draft: emailTemplate, original: emailTemplate, known: [] }),
  ],
  'emailing_templates.send_test_email': 'sends',
  'emailing_templates.configure_smtp_connection': 'sets',
  'project_files.upload_file': ['files', () => write({ send: sendFiles(project.id, [picked]) })],
  'importers.discover': 'asks',
  // An import into a workspace that is there is told.
  'importers.import_project': ['projects', () => workspaceIn(acme, { importRequest: sheet() })],
  'share_objects.create': 'known',
  'share_objects.add_form': 'sets',
  'request_form.post_request': 'told',
  'request.post_comment': [
    inStream('comment'),
    async () => {
      // The request is fetched with a GET before the comment is posted. That is harmless to a
      // pending break, because `transmit` spends `breaks` on a POST only, so it is still the
      // comment whose answer gets lost.
      const request = await services.requestStore.loader().get(db.requests.all()[0].token)
      return services.requestActions.postComment(request, 'Any news?')
    },
  ],

  'cards.set_attribute': 'sets',
  'cards.append_attribute': 'sets',
  'cards.pop_attribute': 'sets',
  'cards.update': 'sets',
  'cards.switch_model': 'sets',
  'cards.relocate': 'sets',
  'cards.copy': [
    [
      'cards',
      () => {
        // Puts a vote on the card in memory before it is copied, so the case also covers a source
        // with an attribute that its copy need not share. It runs with each press, so the second
        // press in the resend test adds another one.
        card.attributes.push({ id: 0, name: 'Votes stay behind', type: 'likes', value: 1 })
        return promised((...ended) => cardActions.duplicate(card, ...ended))
      },
    ],
    ['projects', () => promised((...ended) => cardActions.duplicate(board, ...ended))],
    [
      'cards',
      () =>
        promised((cardDone, failed) =>
          cardActions.moveTo(card, { board, isCopy: true }, { confirm: () => {}, cardDone, failed }),
        ),
    ],
  ],
  'cards.convert_to_project': [
    'cards',
    () =>
      promised((projectDone, failed) =>
        cardActions.moveTo(
          card,
          { org: acme, isCopy: true },
          { confirm: (accept) => accept(), projectDone, failed },
        ),
      ),
  ],
  'cards.add_to_group': 'sets',
  'cards.remove_from_group': 'sets',
  'cards.switch_group': 'sets',
  'cards.remove_from_group_type': 'sets',
  'cards.archive': 'sets',
  'cards.subscribe': 'sets',
  'cards.pin': 'sets',
  'cards.create_child': [
    'cards',
    () => promised((...ended) => cardActions.createLink(board, card.id, false, null, null, ...ended)),
  ],
  'cards.create_card_request': [
    'requests',
    () => promised((...ended) => cardActions.createRequest(card, form, null, ...ended)),
  ],
  'card_groups.create_group': [
    'groups',
    () => cardGroupActions.create({ id: group.type_id! }, board, 'Kiln'),
  ],
  'card_groups.toggle_all_flow_indicators': 'sets',
  'card_groups.relocate': 'sets',
  'card_groups.archive': 'sets',
  'card_groups.subscribe': 'sets',
  'card_groups.set_cards_state': 'sets',
  'card_groups.add_action': [
    'groupActions',
    () => cardGroupActions.addAction(group, 'post_comment', { message: 'Hot!' }),
  ],
  'card_stream.post_comment': 'waits',
  'card_stream.pin_comment': 'sets',
  'card_stream.add_log': [
    inStream('log'),
    () => {
      // Looked up when the action runs, because the id of the project is known only after `start`.
      // The first log type that this project uses is enough.
      const [type] = db.logTypes.where(({ used_by }) => used_by.includes(project.id))
      return promised((...ended) => cardActions.addLog(card, type, entries, null, ...ended))
    },
  ],
  'card_reminders.create_reminder': [
    'reminders',
    () => promised((...ended) => cardActions.addReminder(card, ['creator'], '2031-01-01 09:00:00', ...ended)),
  ],
  'card_models.create_attributes': [
    'fieldIds',
    () => cardModelActions.createAttribute(project, model, { name: 'Glaze', type: 'text' }),
  ],
  'card_models.move_attribute': 'sets',
  'card_models.change_owner': 'sets',
  'card_models.create_model': [
    ['models', () => cardModelActions.createInProject({ name: 'Vase' }, project)],
    ['models', () => cardModelActions.createInOrg({ name: 'Vase' }, acme)],
  ],
  'card_group_types.create': [
    'groupTypes',
    () => cardGroupTypeActions.create({ name: 'Kiln', scope: 'org' }, acme),
  ],
  'log_types.create_log_type': [
    'logTypes',
    () => services.projectLogTypeActions.createInProject(project, 'Firing'),
  ],
  'log_types.export_logs': 'sends',

  'organizations.create_attributes': [
    'fieldIds',
    () => {
      // The second argument decides where the attribute goes: null in
      // 'projects.create_attributes', the enabled model in 'card_models.create_attributes', and
      // here the model that the store names as the owner's. All three are counted in the same
      // table, `fieldIds`.
      const shared = services.projectStore.getOwnerModel(project)
      return cardModelActions.createAttribute(project, shared, { name: 'Glaze', type: 'text' })
    },
  ],
  'organizations.move_attribute': 'sets',
  'organizations.change_owner': 'sets',
  'organizations.create_org': ['orgs', () => orgActions.create('Kiln')],
  'organizations.update_org': 'sets',
  'organizations.add_featured_item': [
    'featuredItems',
    () => write({ send: orgActions.featureFile(acme, new File(['Hot'], 'kiln.txt')) }),
  ],
  'organizations.export_pii_report': 'sends',
  'organizations.export': 'sends',
  'organizations.create_project': [
    ['projects', () => workspaceIn(acme)],
    // The server takes back what goes with a right that is missing.
    ['projects', () => workspaceIn(acme, { sharing: { ...teamVisible, ...closed } })],
  ],
  'organizations.create_template': ['projects', () => workspaceIn(acme, { isTemplate: true })],
  'org_integrations.create_integration': [
    'integrations',
    () => services.integrationActions.activate(acme, { name: 'relay', needs_authorization: false }),
  ],
  'org_members.invite': 'known',
  'teams.create_team': ['teams', () => services.teamActions.create(acme, 'Glaze', null, null)],
  'teams.add_team_member': 'known',
  'roles.create': ['roles', () => services.roleActions.createInOrg({ name: 'Visitor' }, acme)],
  'roles.duplicate': [
    'roles',
    () =>
      services.roleActions.duplicate(
        db.roles.where(({ owner }) => owner.id === 1 && owner.type === 'org')[0],
      ),
  ],
  'roles.add_permission': 'sets',
  'sso.update_sso_config': 'sets',
  'admin.create_org': [() => db.orgs.where(({ name }) => name === 'Kiln'), () => createOrg('Kiln')],
  'admin.create_user': [
    () => db.users.where(({ username }) => username === 'olga'),
    () => createUser({ username: 'olga', email: 'olga@example.com', password: 'three wise kilns' }),
  ],
  'admin.bulk_import_users_csv': 'known',
  'admin.bulk_delete_users_csv': 'known',
  'admin.reset_password': 'sends',
  'admin.logout_user': 'sets',
  'admin.disable_2fa': 'sets',
  'admin.import_org_from_file': 'known',
  'admin.import_org_from_url': 'known',
}

/** What becomes of the connection once the server has the next POST, or before it gets that. */
let breaks: 'for a moment' | 'for longer' | 'too early' | undefined
/**
 * While this is true every request fails, GETs included, so the client cannot look whether its
 * POST has arrived. `breaks` ends by itself after one POST, but this lasts until a test or `start`
 * sets it back.
 */
let isDown = false
/**
 * The POST that was last broken off, kept even if the server did get it. Tests send it again with
 * `fetch`, past the client, to play somebody else.
 */
let unsent: Transport.Message | undefined
// Vitest lifts this call above the imports, so the factory must not touch `breaks`, `isDown` or
// `unsent` while it runs. They are used only inside `transmit`, which is called later. Everything
// else in the transport module stays real.
vi.mock('@/services/transport', async (load) => ({
  ...(await load<typeof Transport>()),
  async transmit(message: Transport.Message): Promise<Transport.Answer> {
    // A TypeError is what `fetch` itself rejects with when the network fails, so the client takes
    // its usual path for a lost connection and not the one for an error status.
    if (isDown) throw new TypeError('Failed to fetch')
    const { method, url, headers, body } = message
    const isLost = method === 'POST' && breaks
    // Except for 'too early', the request really goes out and its answer is awaited before the
    // error is thrown. The server is thus done with its work by the time the client begins to look
    // for the record.
    const answer = isLost === 'too early' ? undefined : await fetch(url, { method, headers, body })
    if (isLost || !answer) {
      unsent = message
      // Has to be read before `breaks` is cleared in the next line. 'for a moment' and 'too early'
      // both leave the connection up, so the client may look at once: in the first case the record
      // is there, in the second it is not.
      isDown = breaks === 'for longer'
      breaks = undefined
      throw new TypeError('Failed to fetch')
    }
    return { status: answer.status, headers: (name) => answer.headers.get(name), text: await answer.text() }
  },
}))

const userOf = (action: string) => (action.startsWith('admin.') ? 'grace' : 'ada')

/** Answers how many there are more since. */
async function start(action: string, table: Creation[0]): Promise<() => number> {
  // Comes first because the last test may have ended with the connection down, and signing out and
  // in needs it. Clearing the local values then keeps what one test remembered of its lost
  // requests from reaching the next.
  isDown = false
  await session.end()
  clearLocal()
  await signIn(userOf(action))
  replaceService('currentUser', (await services.userService.get_info().get<User>()).data)
  // The admin actions are run by grace and need no board, so for them the records of the support
  // desk are not loaded, and `project` and its fellows keep their former values.
  if (userOf(action) === 'ada') {
    project = (await services.projectStoreLoader.loadBoard('support-desk')).project
    board = project.top_level_card
    const cards = await services.cardStore.loader().loadAllCardsOf(project)
    card = cards.find(({ from_request, nb_children }) => !from_request && !nb_children)!
    form = services.requestFormStore.scopedByProject(project).query().first()!
    group = services.cardGroupStore.query({ parent_id: board.id }).first()!
    model = services.cardModelStore.scopedByEnabled(project).query({ base_model_id: undefined }).first()!
  }
  // Queries again at each call. Only the difference counts, so rows from the seed or from earlier
  // tests do not matter: 12 before and 13 after gives 1. It is taken last, after all that `start`
  // itself does.
  const count = () => (typeof table === 'function' ? table() : db[table].all()).length
  const before = count()
  return () => count() - before
}

/**
 * A single creation begins with a table name or a function, a list of them with another array, and
 * `made[0]` tells the two apart. So 'user.create_project' gives one case, 'views.create_view' two
 * and 'user.update' none.
 */
const cases = Object.entries(actions).flatMap(([action, made]) => {
  if (typeof made === 'string') return []
  const creations = Array.isArray(made[0]) ? (made as Creation[]) : [made as Creation]
  return creations.map(([table, make]) => [action, table, make] as const)
})

// One press only. The server has the record and the connection is back at once, so the client has
// to find it and end well. A rejection fails the test, and so does a blind second request that
// adds another row.
it.each(cases)('%s is done when its answer gets lost', async (action, table, make) => {
  const added = await start(action, table)
  breaks = 'for a moment'
  await make()
  expect(added()).toBe(1)
})

// Here the client cannot look after the loss, so the first press must fail although the server has
// made the record. The second press, with the connection back, has to find that record before it
// sends anything new.
it.each(cases)('%s makes one when nobody could look and it is sent again', async (action, table, make) => {
  const added = await start(action, table)
  breaks = 'for longer'
  await expect(make()).rejects.toThrow()
  isDown = false
  await make()
  // A file that lies there twice harms nobody.
  expect(added()).toBe(action === 'project_files.upload_file' ? 2 : 1)
})

// Both calls go through undisturbed. One row after two calls shows that the second settles for the
// record that is already there, whether or not a request was lost before.
it.each([
  'user.create_api_key',
  'org_integrations.create_integration',
  'project_integrations.activate_integration',
] as const)('%s takes over what somebody else has made', async (action) => {
  const [table, make] = actions[action] as Creation
  const added = await start(action, table)
  await make()
  await make()
  expect(added()).toBe(1)
})

// The first press never reaches the server. Then a record of the same name but with other contents
// appears, made from the same message. The next press must add its own, which makes two, and leave
// the other as it was; a match by name alone would fail here.
it.each([
  ['card_models.create_model', { attributes: [{ name: 'Height', type: 'number' }] }],
  ['card_group_types.create', { icon: 'fire' }],
  ['project_request_forms.create_request_form', { fields: [{ type: 'header', label: 'Size' }] }],
  ['project_webhooks.create_webhook', { events: ['card_*'] }],
  ['roles.create', { permissions: [{ object_type: 'card', actions: ['EDIT'] }] }],
  ['teams.create_team', { color: '#ff0000' }],
  ['views.create_view', { filter: 'Kiln' }],
] as const)("%s never overwrites a colleague's of the same name", async (action, others) => {
  // Takes the first creation whether the entry holds one or a list. A single ['roles', make] is
  // wrapped and flattened back to itself; two pairs for 'models' flatten to four items, of which
  // the slice keeps the first two.
  const [table, make] = [actions[action]].flat(2).slice(0, 2) as [keyof typeof db, Creation[1]]
  const added = await start(action, table)
  breaks = 'too early'
  await expect(make()).rejects.toThrow()
  const { method, url, headers, body } = unsent!
  const sent = JSON.parse(body as string) as object
  // `others` is spread after the sent body so that its fields win. This works for JSON bodies
  // only, since a form with a file could not be parsed above.
  await fetch(url, { method, headers, body: JSON.stringify({ ...sent, ...others }) })
  const theirs = db[table].all().at(-1)
  // A deep copy, so that a change made in place to the row would show in the comparison at the
  // end.
  const before = structuredClone(theirs)
  await make()
  expect(added()).toBe(2)
  expect(theirs).toEqual(before)
})

/**
 * Asks the server directly as ada and not through the client's card actions. It needs `board`, so
 * `start` must have run before.
 */
const addCard = async (title: string) =>
  (await (await as('ada'))(`/cards/${board.id}/children`, { method: 'POST', body: { title } })).data as Card

// Each second function makes something that resembles the lost record. It runs after the break has
// been used up, so its own requests go through. Two rows at the end are the other one and the
// user's own; a single row would mean that the client took the other for its own.
it.each<[PostAction, () => Promise<unknown>]>([
  ['projects.batch_card_actions', () => addCard('Buy clay')],
  [
    'project_recurring_cards.create_recurring_card',
    async () =>
      services.projectTaskActions.add(await addCard('Buy clay'), {
        project_id: project.id,
        recurrence: 'weekly:1',
        recurring_time: '09:00:00',
      }),
  ],
  [
    'organizations.add_featured_item',
    () => {
      // Same address, same headers and same file name, but 'Still cold' in place of 'Hot', so the
      // name alone must not pass as proof. `fetch` sets the multipart boundary for a FormData body
      // itself.
      const body = new FormData()
      body.append('file', new File(['Still cold'], 'kiln.txt'))
      return fetch(unsent!.url, { method: 'POST', headers: unsent!.headers, body })
    },
  ],
  [
    'roles.duplicate',
    () => {
      // The new role's name begins with the name of the one that is duplicated, so a search for
      // names that merely start alike would take it for the copy.
      const [{ name }] = db.roles.where(({ owner }) => owner.id === 1 && owner.type === 'org')
      return services.roleActions.createInOrg({ name: `${name} of the kiln` }, acme)
    },
  ],
])('%s never arrived, whatever else was made since', async (action, makeOther) => {
  const [table, make] = actions[action] as Creation
  const added = await start(action, table)
  breaks = 'too early'
  await expect(make()).rejects.toThrow()
  await makeOther()
  await make()
  expect(added()).toBe(2)
})

/**
 * An import goes on after the server has answered, and its workspace has a status for that time.
 * Tests compare with the number from before and not with zero, so a workspace that had a status
 * already does no harm.
 */
const countBusy = () => db.projects.where(({ status }) => !!status).length
const fromFile = { name: 'json', file: new File(['[{"id":1,"title":"Fire the kiln"}]'], 'kiln.json') }

// Unlike the creations above, these fail even when the connection is back at once, because the
// client leaves the decision to the user. The second press is refused and adds nothing; the third
// is accepted and makes the second record.
it.each<[keyof typeof db, () => Promise<unknown>]>([
  ['cards', () => importInto(project, sheet())],
  ['projects', () => workspaceIn(acme, { importRequest: fromFile })],
])('asks before it imports %s again that may have arrived', async (table, make) => {
  const added = await start('importers.import_project', table)
  const busy = countBusy()
  breaks = 'for a moment'
  await expect(make()).rejects.toThrow()
  // Waits until the first import has ended, so that its rows are all there before the next press
  // and the counts no longer move.
  await expect.poll(countBusy).toBe(busy)
  confirm.mockRejectedValueOnce(new Dismissed('cancel'))
  await expect(make()).rejects.toThrow('Dismissed')
  expect(added()).toBe(1)
  await make()
  await expect.poll(countBusy).toBe(busy)
  expect(added()).toBe(2)
})

// Each function makes two variants that differ in one point: false gives the one whose answer gets
// lost, true the one that is wanted afterwards. They are alike enough that the user is asked, yet
// the first must not be handed out as the second.
it.each<[string, keyof typeof db, (isOther: boolean) => Promise<unknown>]>([
  [
    'a copy in another column',
    'cards',
    (isOther) => {
      // The lost copy goes to the third column and the later one to the second, so the board needs
      // at least three.
      const groups = services.cardGroupStore.query({ parent_id: board.id }).toArray()[isOther ? 1 : 2]
      const target = { board, groups, isCopy: true }
      return promised((cardDone, failed) =>
        cardActions.moveTo(card, target, { confirm: () => {}, cardDone, failed }),
      )
    },
  ],
  [
    'a link in place of a mirror',
    'cards',
    (isOther) =>
      promised((...ended) => cardActions.createLink(board, card.id, isOther, null, null, ...ended)),
  ],
  [
    'a workspace copied to another team',
    'projects',
    (isOther) => services.projectActions.moveTo(project, acme, isOther ? null : { id: 1 }, true),
  ],
  [
    'an earlier reminder',
    'reminders',
    (isOther) =>
      promised((...ended) =>
        cardActions.addReminder(card, ['creator'], `203${isOther ? 0 : 1}-01-01 09:00:00`, ...ended),
      ),
  ],
  [
    'a context of another name',
    'groupTypes',
    (isOther) => cardGroupTypeActions.create({ name: isOther ? 'Glaze' : 'Kiln', scope: 'org' }, acme),
  ],
  ['a workspace in another place', 'projects', (isOther) => workspaceIn(isOther ? home : acme)],
  [
    'a workspace that is closed to the team',
    'projects',
    (isOther) => workspaceIn(acme, { sharing: { ...teamVisible, team_members_can_observe: !isOther } }),
  ],
])('asks before it makes %s than at the try whose answer got lost', async (_, table, make) => {
  // 'cards.copy' only makes `start` sign in ada and load the board. What is counted depends on
  // `table` alone.
  const added = await start('cards.copy', table)
  breaks = 'for longer'
  await expect(make(false)).rejects.toThrow()
  // Nothing of this try reaches the server, as the connection is still down. It must not push out
  // the memory of the first try either: the next press repeats this very variant and still has to
  // ask, because of the other one that may have arrived.
  await expect(make(true)).rejects.toThrow()
  isDown = false
  confirm.mockRejectedValueOnce(new Dismissed('cancel'))
  await expect(make(true)).rejects.toThrow('Dismissed')
  expect(added()).toBe(1)
  await make(true)
  expect(added()).toBe(2)
})

// The old card is archived before the import is tried, so it may be news to the client when it
// looks for traces of the import. Being older than the try, it must not count as one, and the
// second import has to run without a question.
it('takes no older card for an import that never arrived', async () => {
  await start('importers.import_project', 'cards')
  const { id } = await addCard('Old kiln')
  const ask = await as('ada')
  await ask(`/cards/${id}/archive`, { method: 'POST' })
  breaks = 'too early'
  await expect(importInto(project, sheet())).rejects.toThrow()
  // Forgets the calls from earlier tests but keeps the answer yes. Only what the second import
  // asks is counted.
  confirm.mockClear()
  await importInto(project, sheet())
  expect(confirm).not.toHaveBeenCalled()
})

it('never takes what another tab has made', async () => {
  const added = await start('organizations.create_project', 'projects')
  breaks = 'too early'
  await expect(workspaceIn(acme)).rejects.toThrow()
  // Sends the very message that was held back, so the server now has a workspace just like the one
  // this user wanted.
  await fetch(unsent!.url, unsent)
  // Only this note tells that workspace from a lost one of the user's own, since their contents
  // are the same. The last row is the right one because it is read directly after the request.
  // With the note, the next press makes its own, and there are two.
  madeHere.add('workspace', [db.projects.all().at(-1)!.id])
  await workspaceIn(acme)
  expect(added()).toBe(2)
})
