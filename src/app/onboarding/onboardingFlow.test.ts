/*
 * Runs the onboarding flow against a test server, with the router and sidebar replaced so that
 * navigation is only recorded. Each test prepares a user with begin and then answers, or is
 * spared, the questions. Where the user gets away, expectLanding waits for the navigation, for the
 * noted step and for the context's refresh.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { replaceService, services } from '@/app/registry'
import { arriveAs } from '@/app/templates/fixtures'
import { as, post } from '../../../server/testServer'
import { startOnboardingFlow } from './onboardingFlow'

const push = vi.fn()
replaceService('router', { push })
replaceService('navSidebar', { setDefaultVisibility: () => {} })
// mockClear returns the mock, and Vitest calls a function returned from beforeEach as a cleanup;
// void keeps it from being called.
beforeEach(() => void push.mockClear())

/**
 * The flow must start last: it reads the user's rights and organisation once, when it starts.
 */
async function begin(user: string, changes = {}) {
  await post('/test/user', { user, onboarded: [], ...changes })
  await arriveAs(user)
  return startOnboardingFlow()
}

async function expectLanding(place: unknown) {
  await expect.poll(() => push.mock.calls).toEqual([[place]])
  // Polled, because on the way to the library the flow navigates without waiting for the step to
  // be marked.
  await expect.poll(() => services.currentUser.onboarded).toEqual(['user'])
  await services.appContext.refreshing
}

const welcome = { name: 'templates', query: { onboarding: 1 } }
const acme = { slug: 'acme' }

test('a new owner names their kind of work, which is never the featured tag, and goes to the library', async () => {
  const flow = await begin('jonas', { can_create_projects: true })
  await expect.poll(() => flow.templateTags).toContain('Sales')
  expect(flow.templateTags).not.toContain('Featured')
  Object.assign(flow, { displayName: 'Jo', templateTag: 'Sales' })
  await flow.submitCustomizations()
  await expectLanding(welcome)
  expect(services.currentUser).toMatchObject({ display_name: 'Jo', preferred_template_library_tag: 'Sales' })
})

test('who may only create organisations makes one first, and works in it', async () => {
  const flow = await begin('jonas')
  expect(flow.steps[flow.step]).toBe('create-org')
  await (
    await as('jonas')
  )('/organizations', { method: 'POST', body: { name: 'Weber' } })
  await services.currentUser.load(true)
  // Moves step from 0 to 1 at once; the focus follows only after a refresh, hence the poll below.
  flow.orgCreated()
  expect(flow.steps[flow.step]).toBe('customize-owner')
  await expect.poll(() => services.appContext.focus).toBe('org')
  await flow.submitCustomizations()
  await expectLanding(welcome)
})

test('an owner whose organisation has workspaces is asked nothing', async () => {
  // Nothing is submitted here: the flow leaves by itself as soon as it starts.
  expect((await begin('ben')).isSkipped).toBe(true)
  await expectLanding({ name: 'org.hub', params: acme })
})

test('an observer in an organisation without workspaces still gets a form', async () => {
  await (
    await as('jonas')
  )('/organizations', { method: 'POST', body: { name: 'Weber' } })
  const flow = await begin('jonas', { can_create_organizations: false })
  // There is a single step here, so step is 0 with or without an organisation: 1 - 1 = 0.
  expect(flow.steps[flow.step]).toBe('customize-observer')
})

// The place '/' is for those without an organisation, or whose permission in it is 0 or missing.
test.each([
  ['ben', { name: 'org.projects', params: acme, query: { onboarding: 1 } }],
  ['farid', '/'],
  ['jonas', '/'],
])('invited, %s gets to work even if the name is refused', async (user, place) => {
  const flow = await begin(user, { was_invited: true })
  // finishInvite swallows this refusal, so the step is still marked and the user still moves on.
  await post('/test/rules', { path: '/me', method: 'POST', status: 400 })
  await flow.finishInvite()
  await expectLanding(place)
})

test('an owner whose answers are refused stays', async () => {
  const flow = await begin('jonas', { can_create_projects: true })
  await post('/test/rules', { path: '/me', method: 'POST', status: 400 })
  await expect(flow.submitCustomizations()).rejects.toThrow()
  // The rejection comes before marking and navigating, so neither happens.
  expect(push).not.toHaveBeenCalled()
})
