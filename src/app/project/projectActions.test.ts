/*
 * Runs the real actions against the test server, while the app context and the alerts are mocks.
 * Each test starts signed in, with the board 'notebook' loaded and its group set to 'user'. Posts
 * to `/test/rules` and `/test/jobs` decide how the server treats the requests that follow, so they
 * have to come before the action under test.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { replaceService, services } from '@/app/registry'
import type { Project } from '@/services/records'
import { post } from '../../../server/testServer'
import { signIn } from './fixtures'

const { cardStore, projectActions, projectStore, projectStoreLoader, tarselServiceFactory } = services
const refresh = vi.fn(() => Promise.resolve())
const report = vi.fn()
const alerts = { error: vi.fn(), hideProcessingMessage: vi.fn(), showProcessingMessage: vi.fn() }

let project: Project
beforeEach(async () => {
  // The mocks are shared by all tests, and calls left from an earlier one would spoil the
  // expectations of exactly one call.
  vi.clearAllMocks()
  tarselServiceFactory.registerGlobalErrorHandler(report)
  replaceService('appContext', { refresh })
  replaceService('swalService', alerts as never)
  await signIn('ada')
  project = (await projectStoreLoader.loadBoard('notebook')).project
  // Gives the tests a known group, so that they can see whether an answer of the server or a
  // failed move changes it.
  projectStore.update(project, { dashboard_group: 'user' })
})

it('takes over what the server has made of a change', async () => {
  // The blanks around the title show whose version is kept: the expected 'Diary' is not the text
  // that was sent.
  await projectActions.update(project, { title: '  Diary ', color: '#112233' })
  expect(project).toMatchObject({ title: 'Diary', color: '#112233', dashboard_group: 'user' })
  expect(cardStore.get(project.top_level_card_id).title).toBe('Diary')
  expect(refresh).toHaveBeenCalledOnce()

  await projectActions.updateGuide(project, '')
  expect(project).toMatchObject({ guide: '', has_guide: false })
})

it('leaves the workspace as it is when the server refuses, and tells', async () => {
  // The store changes this very object, as the test above relies on, so the comparison needs a
  // deep copy.
  const before = structuredClone(project)
  await post('/test/rules', { path: '/projects/', status: 403, error: 'Not now' })
  const refusal = { status: 403, data: { error: 'Not now' } }
  await expect(projectActions.update(project, { title: 'Diary' })).rejects.toMatchObject(refusal)
  expect(report).toHaveBeenCalledExactlyOnceWith(expect.objectContaining(refusal))
  expect(project).toEqual(before)
  expect(refresh).not.toHaveBeenCalled()
})

it('takes a new name whose answer got lost for saved only if it was', async () => {
  // Two requests end in 502, but only the second rule is about a lost answer. The first update has
  // to reject and the second to resolve with the new title, so just one error may reach the
  // handler.
  await post('/test/rules', [
    { path: '/projects/', method: 'PUT', times: 1, status: 502 },
    { path: '/projects/', method: 'PUT', times: 1, loseAnswer: 502 },
  ])
  await expect(projectActions.update(project, { title: 'Diary' })).rejects.toMatchObject({ status: 502 })
  await projectActions.update(project, { title: 'Diary' })
  expect(project.title).toBe('Diary')
  expect(report).toHaveBeenCalledOnce()
})

// Group 1 is the id of the organisation below; 'user' is what `beforeEach` has set and a failed
// move must leave.
it.each([
  { fails: false, group: 1, alerted: 0 },
  { fails: true, group: 'user', alerted: 1 },
])(
  'lists a workspace in its new place only if it got there (fails: $fails)',
  async ({ fails, group, alerted }) => {
    await post('/test/jobs', { endsAtPoll: 1, fails })
    const org = { id: 1, type: 'org' }
    // The same object comes back whether the job succeeds or fails, so callers can go on using the
    // one they hold.
    expect(await projectActions.moveTo(project, org, null, false)).toBe(project)
    expect(project.dashboard_group).toBe(group)
    expect(alerts.error).toHaveBeenCalledTimes(alerted)
    expect(alerts.hideProcessingMessage).toHaveBeenCalledExactlyOnceWith('async')
  },
)

it('keeps nothing of an import that has ended, and its views when the fields change', async () => {
  // As an answer during the import leaves it.
  projectStore.update(project, { status: 'importing', views: [] } as Partial<Project>)
  await projectStoreLoader.get.load(project.id)
  expect(project.status).toBeFalsy()

  // This view is put into the store only, so it stays only if saving the fields leaves the views
  // alone.
  services.viewStore.upsert({ id: 900, project_id: project.id })
  await projectActions.updateAttributes(project, [{ name: 'Mood', type: 'text' }])
  expect(services.viewStore.exists(900)).toBe(true)
  expect(services.cardModelStore.getProjectModel(project).attributes).toMatchObject([{ name: 'Mood' }])
})
