/*
 * Runs a whole client inside a test, against the test server, and turns what its stores hold into
 * lines that can be compared. `openClient` signs a user in, puts simple objects in the place of
 * some services, joins the push room of a workspace and then loads its cards and groups, which
 * `stateOf` reads later. `refuseWrites` and `acceptWrites` change rules on the server rather than
 * in one client.
 */
import 'fake-indexeddb/auto'
import { IDBFactory } from 'fake-indexeddb'
import { onTestFinished, vi } from 'vitest'
import type { Services } from '@/app/registry'
import type { TarselPushRoom } from '@/services/push/room'
import type { Card, GroupedProjects, Project, User } from '@/services/records'
import { post, url } from '../../../../server/testServer'

type Room = Pick<TarselPushRoom, 'on'>

/** A whole client, with a database, stores and a push connection of its own, that has a workspace open. */
export async function openClient(user: string, slug: string, through = (room: Room) => room) {
  // Later imports give new instances of the app's modules, so a second client shares neither
  // registry nor stores with the first. That is why the app is imported below, and at the top only
  // by type.
  vi.resetModules()
  globalThis.indexedDB = new IDBFactory()
  const { replaceService, services } = await import('@/app/registry')
  const { default: cards } = await import('@/app/card')
  const { OfflineSync } = await import('@/app/main/offline/offlineSync')
  const { StorePushUpdater } = await import('@/app/main/push/storePushUpdater')
  const { TarselPushConnection } = await import('@/services/push/connection')
  await Promise.all([
    import('@/services'),
    import('@/app/common'),
    import('@/app/activities'),
    import('@/app/attributes'),
    import('@/app/card-groups'),
    import('@/app/card-models'),
    import('@/app/cross-project-views'),
    import('@/app/org'),
    import('@/app/project'),
    import('@/app/project-roles'),
    import('@/app/requests'),
  ])
  const { token } = (await (await post('/test/token', { user })).json()) as { token: string }
  const { tarselServiceFactory } = services
  // Address and token have to be set before `get_info` asks the server who the user is.
  tarselServiceFactory.setBaseUrl(url)
  tarselServiceFactory.setDefaultHeader('Authorization', `Bearer ${token}`)
  const { data: me } = await services.userService.get_info().get<User>()

  /** What the user was told. */
  const alerts: string[] = []
  tarselServiceFactory.registerGlobalErrorHandler(({ message }) => alerts.push(message))
  const connectivity = { offline: false, online: true }
  replaceService('connectivity', connectivity)
  replaceService('currentUser', { ...me, embed: () => me })
  replaceService('deviceSession', { person: user })
  replaceService('otherTabs', { tell: () => {} })
  replaceService('offlineSync', new OfflineSync())
  replaceService('router', {})
  replaceService('stylesheetService', { createTheme: (name) => name })
  Object.assign(services.swalService, {
    _: () => Promise.resolve(false),
    // Confirms at once: the first function among the arguments is called, wherever it stands.
    confirmDelete: (...args: unknown[]) => {
      const confirmed = args.find((arg): arg is () => void => typeof arg === 'function')
      return Promise.resolve(confirmed?.())
    },
    error: (text: string) => Promise.resolve(alerts.push(text) > 0),
    hideProcessingMessage: () => {},
    showProcessingMessage: () => {},
  })
  const updater = new StorePushUpdater()
  replaceService('storePushUpdater', updater)
  replaceService('pushService', { isBroken: false })
  replaceService('boardContext', {
    isActive: () => false,
    isActiveProject: () => false,
    listedOn: () => () => true,
    preventSavingPreviousProject: () => {},
    refreshFilter: () => {},
    refreshFilterAfterCardChange: () => {},
  })
  // The steps run after the replacements, so that they meet the simple objects and not the real
  // services.
  for (const step of cards.runSteps) step(services)
  services.unsavedComments.followQueue()

  const { data } = await services.userService.list_projects_grouped().get<GroupedProjects>()
  // An unknown slug finds nothing, and reading `id` from that throws.
  const { id } = data.orgs.flatMap(([, projects]) => projects).find((project) => project.slug === slug)!
  const project = await services.projectStore.loader().get.load(id)
  const connection = new TarselPushConnection(url, me.socketio_token ?? '')
  connection.addEventListener('socketIdChanged', ({ detail }) =>
    tarselServiceFactory.setDefaultHeader('X-SocketIO-SID', detail.id),
  )
  const room = await connection.join(project.push_id)
  // Listening starts before `load`, so a change that comes in while the lists are being fetched is
  // heard.
  updater.listen(through(room), {
    project,
    isOpen: () => true,
    nextUpdate: (update) => update(),
    whenEnded: onTestFinished,
  })
  // Needs a running test, so a client can't be opened outside of one.
  onTestFinished(() => connection.close())
  await load(services, project)
  return { services, project, connectivity, alerts }
}

async function load(
  { cardGroupStore, cardGroupTypeStore, cardStateStore, cardStore }: Services,
  project: Project,
): Promise<void> {
  await cardGroupTypeStore.loader().loadAllForProject(project)
  await cardGroupStore.loader().loadAllAvailableForCard(project.top_level_card)
  const cards = await cardStore.loader().loadAllCardsOf(project)
  // States are loaded by way of one card that has a parent, so the workspace needs at least one.
  await cardStateStore.loader().loadAvailableForCard(cards.find(({ parent_id }) => parent_id !== null)!)
}

/** From now on the server says no to every change. */
export async function refuseWrites() {
  // Reading has no rule here, so clients can still fetch and look up what the server holds while
  // their writes fail.
  const rule = { path: '/api/1.0/', status: 400, error: 'Not now' }
  await post(
    '/test/rules',
    ['POST', 'PUT', 'DELETE'].map((method) => ({ ...rule, method })),
  )
}
export const acceptWrites = () => fetch(`${url}/test/rules`, { method: 'DELETE' })

/**
 * Sorted, as two clients may hold the groups of a card in a different order.
 */
const placesOf = ({ groups }: Card) => groups.map(({ id, position }) => `${id}:${position}`).sort()

/** All that must be the same everywhere. */
export function stateOf({ cardGroupStore, cardStateStore, cardStore }: Services, project: Project) {
  const cards = cardStore
    .scopedByProject(project, false)
    .query()
    .toArray()
    .map((card) => {
      const { id, parent_id, position, nb_children, nb_finished_children } = card
      const state = cardStateStore.getForCard(card).label
      // Links show the counters of their cards.
      const counts = card.is_link ? [] : [nb_children, nb_finished_children, card.nb_completed_pct]
      // Card 12 under 5 at position 3, in state Done and at position 2 of group 7, with counters
      // 4, 1 and 25, reads `12 in 5 at 3 Done 7:2 4 1 25`. A counter that is null or undefined
      // leaves an empty place, so the two count as equal.
      return [id, `in ${parent_id} at ${position}`, state, ...placesOf(card), ...counts].join(' ')
    })
  const groups = cardGroupStore
    .scopedByAvailableForChildren(project.top_level_card, false)
    .query()
    .toArray()
    .map(({ id, position, nb_cards, nb_finished_cards, progress }) =>
      ['group', id, `at ${position}`, nb_cards, nb_finished_cards, progress].join(' '),
    )
  return [...cards, ...groups].sort()
}
