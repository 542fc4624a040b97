/*
 * Runs the tour in a browser page, from opening through enlarging a picture to closing, and then
 * checks when offer starts it. The user service is replaced by a mock that answers at once, so
 * closing the tour changes the current user without a server.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import '@/app/common'
import '@/app/main'
import { replaceService, services } from '@/app/registry'
import '@/services'
import type { Project } from '@/services/records'
import '@/styles/tokens.css'
import '@/styles/base.css'
import './index'

const mark = vi.fn(() => ({ post: (done: (user: object) => void) => done({ onboarded: ['project'] }) }))
replaceService('userService', { mark_as_onboarded: mark as never })
const { config, currentUser, onboardingTour } = services
const button = (name: string) => page.getByRole('button', { name, exact: true })

beforeEach(() => {
  // Set anew for each test, because closing the tour leaves 'project' in onboarded, which would
  // make offer refuse.
  config.onboarding_tour_enabled = true
  currentUser.set({ id: 1, onboarded: [] })
})
afterEach(() => vi.clearAllMocks())

test('there is one tour at a time; closing it anywhere marks it as seen, once', async () => {
  // A picture that fails takes no room.
  const steps = services.onboardingTourSteps.get()
  // The first picture cannot load, so Enlarge must be missing on that step; the second is a valid
  // blank image and must have it.
  steps[0].media = 'data:image/png,broken'
  steps[1].media = document.createElement('canvas').toDataURL()
  vi.spyOn(services.onboardingTourSteps, 'get').mockReturnValue(steps)
  onboardingTour.start()
  // The second call finds a panel already mounted and adds none, so one close is enough to clear
  // the page.
  onboardingTour.start()
  await expect.element(button('Next')).toBeVisible()
  await expect.element(button('Enlarge')).not.toBeInTheDocument()
  await button('Next').click()
  await button('Enlarge').click()
  await button('Close the tour').click()
  expect(document.querySelector('.onboarding-tour, .onboarding-tour-backdrop')).toBeNull()
  await expect.poll(() => currentUser.onboarded).toEqual(['project'])

  // start does not ask whether the tour was seen, so it opens again. Closing it then sends
  // nothing, and mark keeps its single call.
  onboardingTour.start()
  await expect.element(page.getByText('Welcome to your first workspace!')).toBeVisible()
  await button('Close the tour').click()
  expect(mark.mock.calls).toEqual([['project']])
})

const own = { owner: { type: 'user', id: 1 } }
test.each([
  ['a workspace of their own', true, own, []],
  ['somebody else’s', false, { owner: { type: 'user', id: 2 } }, []],
  ['a template', false, { ...own, is_template: true }, []],
  ['a public one that they cannot edit', false, { ...own, is_public: true }, []],
  ['their own, after they have seen it', false, own, ['project']],
])('in %s, the tour starts: %s', (_case, starts, project, onboarded) => {
  currentUser.set({ onboarded })
  const start = vi.spyOn(onboardingTour, 'start').mockImplementation(() => {})
  // isEditable is false in all cases, so a public workspace is turned down even for its owner.
  onboardingTour.offer(project as Project, false)
  expect(start).toHaveBeenCalledTimes(starts ? 1 : 0)
  start.mockRestore()
})
