import 'fake-indexeddb/auto'
import { beforeAll, beforeEach, expect, it, vi } from 'vitest'
import '@/app/activities'
import '@/app/attributes'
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
import type { Project } from '@/services/records'
import { StoreRegistry } from '@/store'
import { post, url } from '../../../server/testServer'
import '.'

const { baseUrl, cardStore, projectActions, projectStore, projectStoreLoader, tarselServiceFactory } =
  services
const refresh = vi.fn(() => Promise.resolve())
const report = vi.fn()
const alerts = { error: vi.fn(), hideProcessingMessage: vi.fn(), showProcessingMessage: vi.fn() }

beforeAll(() => {
  baseUrl.set(url)
  tarselServiceFactory.registerGlobalErrorHandler(report)
  replaceService('appContext', { refresh })
  replaceService('stylesheetService', { createTheme: (name: string) => name })
  replaceService('swalService', alerts as never)
})

let project: Project
beforeEach(async () => {
  vi.clearAllMocks()
  const { token } = (await (await post('/test/token', { user: 'ada' })).json()) as { token: string }
  tarselServiceFactory.setDefaultHeader('Authorization', `Bearer ${token}`)
  StoreRegistry.clearAll()
  project = (await projectStoreLoader.loadBoard('notebook')).project
  projectStore.update(project, { dashboard_group: 'user' })
})

/** Runs an operation that calls back. */
const done = <T = void>(run: (callback: (result: T) => void) => void) => new Promise<T>(run)

it('takes over what the server has made of a change', async () => {
  await done((callback) => projectActions.update(project, { title: '  Diary ', color: '#112233' }, callback))
  expect(project).toMatchObject({ title: 'Diary', color: '#112233', dashboard_group: 'user' })
  expect(cardStore.get(project.top_level_card_id).title).toBe('Diary')
  expect(refresh).toHaveBeenCalledOnce()

  await done((callback) => projectActions.updateGuide(project, '', callback))
  expect(project).toMatchObject({ guide: '', has_guide: false })
})

it('leaves the workspace as it is when the server refuses, and tells', async () => {
  const before = structuredClone(project)
  await post('/test/rules', { path: '/projects/', status: 403, error: 'Not now' })
  projectActions.archive(project)
  await vi.waitFor(() => expect(report).toHaveBeenCalledOnce())
  expect(report.mock.lastCall?.[0]).toMatchObject({ status: 403, data: { error: 'Not now' } })
  await done((callback) => projectActions.update(project, { title: 'Diary' }, undefined, callback))
  expect(report).toHaveBeenCalledOnce()
  expect(project).toEqual(before)
  expect(refresh).not.toHaveBeenCalled()
})

it.each([
  { end: { done: true, failed: false }, group: 1, alerted: 0 },
  { end: { done: true, failed: true }, group: 'user', alerted: 1 },
])('lists a workspace in its new place only if it got there: $end', async ({ end, group, alerted }) => {
  replaceService('jobs', { wait: () => Promise.resolve(end) })
  const org = { id: 1, type: 'org' }
  const moved = await done<Project>((callback) => projectActions.moveTo(project, org, null, false, callback))
  expect(moved).toBe(project)
  expect(project.dashboard_group).toBe(group)
  expect(alerts.error).toHaveBeenCalledTimes(alerted)
  expect(alerts.hideProcessingMessage).toHaveBeenCalledExactlyOnceWith('async')
})
