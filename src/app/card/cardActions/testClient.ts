import 'fake-indexeddb/auto'
import { IDBFactory } from 'fake-indexeddb'
import { vi } from 'vitest'
import type { Services } from '@/app/registry'
import type { GroupedProjects, Project, User } from '@/services/records'
import { post, url } from '../../../../server/testServer'

/** A whole client of its own, with its stores, its push connection and a workspace that is open. */
export async function openClient(user: string, slug: string) {
  vi.resetModules()
  globalThis.indexedDB = new IDBFactory()
  const { replaceService, services } = await import('@/app/registry')
  await Promise.all([
    import('@/services'),
    import('@/app/common'),
    import('@/app/activities'),
    import('@/app/attributes'),
    import('@/app/card-groups'),
    import('@/app/card-models'),
    import('@/app/cards-views'),
    import('@/app/org'),
    import('@/app/project'),
    import('@/app/project-roles'),
    import('@/app/requests'),
  ])
  const { TarselPushConnection } = await import('@/services/push/connection')
  const { StorePushUpdater } = await import('@/app/main/pushUpdater/storePushUpdater')
  const { token } = (await (await post('/test/token', { user })).json()) as { token: string }
  const { tarselServiceFactory } = services
  tarselServiceFactory.setBaseUrl(url)
  tarselServiceFactory.setDefaultHeader('Authorization', `Bearer ${token}`)
  const { data: me } = await services.userService.get_info().get<User>()

  const connectivity = { connected: true, online: true }
  replaceService('connectivity', connectivity)
  replaceService('currentUser', { ...me, embed: () => me })
  replaceService('router', {})
  replaceService('offlineSync', { queue: [], register: () => {} })
  replaceService('swalService', { hideProcessingMessage: () => {} })
  replaceService('stylesheetService', { createTheme: (name) => name })
  const board = { refreshFilter: () => {}, refreshFilterAfterCardChange: () => {}, isActive: () => false }
  replaceService('boardContext' as never, board as never)

  const { default: cards } = await import('@/app/card')
  for (const step of cards.runSteps) step(services)

  const { data } = await services.userService.list_projects_grouped().get<GroupedProjects>()
  const { id } = data.orgs.flatMap(([, projects]) => projects).find((project) => project.slug === slug)!
  const project = await services.projectStore.loader().get.load(id)
  const connection = new TarselPushConnection(url, me.socketio_token ?? '')
  connection.addEventListener('socketIdChanged', ({ detail }) =>
    tarselServiceFactory.setDefaultHeader('X-SocketIO-SID', detail.id),
  )
  const room = await connection.join(project.push_id)
  new StorePushUpdater().listen(room, { project, nextUpdate: (update) => update() })
  await load(services, project)
  const card = services.cardStore.scopedByParent(project.top_level_card).query().first()!
  await services.cardStateStore.loader().loadAvailableForCard(card)
  return { services, project, connection }
}

export async function load({ cardGroupStore, cardGroupTypeStore, cardStore }: Services, project: Project) {
  await cardGroupTypeStore.loader().loadAllForProject(project)
  await cardGroupStore.loader().loadAllAvailableForCard(project.top_level_card)
  await cardStore.loader().loadAllCardsOf(project)
}
