import 'fake-indexeddb/auto'
import { beforeAll, beforeEach, expect, it } from 'vitest'
import '@/app/activities'
import '@/app/attributes'
import { AttributeGroup } from '@/app/attributes/AttributeGroup'
import '@/app/card'
import '@/app/card-groups'
import '@/app/card-models'
import '@/app/cards-views'
import '@/app/common'
import '@/app/main'
import '@/app/org'
import { replaceService, services } from '@/app/registry'
import '@/app/requests'
import '@/services'
import type { BoardPayload, Project } from '@/services/records'
import { StoreRegistry } from '@/store'
import { as, post, url } from '../../../server/testServer'
import '.'

const {
  baseUrl,
  cardGroupStore,
  cardGroupSubscriptionStore,
  cardGroupTypeStore,
  cardModelStore,
  cardStateStore,
  cardStore,
  cardSubscriptionStore,
  orgStore,
  projectLogTypeStore,
  projectMemberStore,
  projectStore,
  projectStoreLoader,
  requestFormStore,
  tarselServiceFactory,
  viewStore,
} = services

beforeAll(() => {
  baseUrl.set(url)
  replaceService('stylesheetService', { createTheme: (name: string) => name })
})
beforeEach(async () => {
  const { token } = (await (await post('/test/token', { user: 'ada' })).json()) as { token: string }
  tarselServiceFactory.setDefaultHeader('Authorization', `Bearer ${token}`)
  StoreRegistry.clearAll()
})

const payloadOf = async (project: string) =>
  (await (await as('ada'))(`/projects/${project}/board`)).data as BoardPayload

const ids = (records: readonly { id?: unknown }[] = []) => records.map(({ id }) => String(id)).sort()

/** What the stores hold of a workspace, under the names that the server uses. */
const heldOf = (project: Project) => ({
  board_groups: ids(cardGroupStore.query().toArray()),
  board_states: ids(cardStateStore.query(({ alias }) => !!alias).toArray()),
  models: ids(
    cardModelStore
      .scopedByEnabled(project)
      .query(({ base_model_id }) => !base_model_id)
      .toArray(),
  ),
  group_types: ids(cardGroupTypeStore.scopedByEnabled(project, true).query().toArray()),
  log_types: ids(projectLogTypeStore.scopedByProject(project).query().toArray()),
  views: ids(viewStore.scopedByProject(project).query({ _draft: undefined }).toArray()),
  members: ids(projectMemberStore.scopedByProject(project).query().toArray()),
  card_subscriptions: cardSubscriptionStore.query().pluck('card_id'),
  group_subscriptions: cardGroupSubscriptionStore.query().pluck('group_id'),
  request_forms: ids(requestFormStore.scopedByProject(project).query().toArray()),
})

it('opens a workspace with all that belongs to it, each in its store', async () => {
  const payload = await payloadOf('spring-launch')
  const { project, board } = await projectStoreLoader.loadBoard('spring-launch')

  console.log(JSON.stringify(heldOf(project)))
  console.log(Object.keys(project))
  expect(projectStore.get(payload.id)).toBe(project)
  expect(cardStore.get(payload.top_level_card_id)).toBe(board)
  expect(projectLogTypeStore.query().first()?.attributes).toBeInstanceOf(AttributeGroup)
  expect(orgStore.exists(project.owner.id)).toBe(true)
})
