/*
 * Takes one schedule through the tile and its editor in a real browser: shown, changed, refused,
 * mended and saved. The update request is replaced by a mock that fails once and then succeeds.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { openModal } from '@/app/common/modal'
import { replaceService, services } from '@/app/registry'
import { card, project } from '@/gallery/examples/workspaces'
import { ApiFailure, type OnFailure, type OnSuccess } from '@/services/apiTypes'
import '@/styles/tokens.css'
import '@/styles/base.css'
import ProjectTaskTile from './ProjectTaskTile.vue'

replaceService('connectivity', { offline: false })
services.boardContext.isActiveProject = () => false
afterEach(() => vi.restoreAllMocks())

const button = (name: string) => page.getByRole('button', { name, exact: true })

/**
 * The expected result in UTC: 01:30 PM on the 30th, less five and a half hours, is 08:00 the same
 * day.
 */
const monthly = { recurrence: 'monthly:30', recurring_time: '08:00:00' }

test("a schedule is read and edited in the user's time zone, and a refused one stays to be mended", async () => {
  const { project_recurring_cardsService, projectTaskStore } = services
  // The sign is reversed here: -330 means 330 minutes ahead of UTC. The stored 20:00 thus becomes
  // 01:30 on the next day, and Thursday, Monday and Sunday become Friday, Tuesday and Monday.
  vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(-330)
  const task = projectTaskStore.insert({
    id: 1,
    project_id: project.id,
    template_id: card.id,
    groups: [card.groups[0].id],
    recurrence: 'weekly:3,0,6',
    recurring_time: '20:00:00',
  })
  vi.spyOn(projectTaskStore.loader(), 'loadAllForProject').mockResolvedValue([task])
  const prepare = vi.fn((_values: object) => ({ put }))
  // The first save is refused whatever it contains; later ones answer with the monthly schedule.
  const put = vi
    .fn((done: OnSuccess<unknown>, _failed: OnFailure) => done({ ...task, ...monthly }, undefined as never))
    .mockImplementationOnce((_, failed) => failed(new ApiFailure(412, { error: 'Choose at least one day' })))
  Object.assign(project_recurring_cardsService, { update_recurring_card: { prepare } })

  const group = services.cardGroupStore.get(task.groups[0]).title
  void openModal(ProjectTaskTile, { task })
  const told = page.getByText(/^\s*every/).first()
  await expect
    .element(told)
    .toHaveTextContent(`every week on Monday, Tuesday and Friday at 01:30 AM in ${group}`)

  await button('Edit').click()
  await button('Monthly').click()
  // A weekly schedule is read with the 1st as its preset day of the month, so this click takes it
  // away and leaves no day chosen.
  await button('1').click()
  await button('Save').click()
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('Choose at least one day')
  await button('OK').click()

  await button('30').click()
  // The 30th is missing in February, which brings up the warning but does not prevent saving.
  await expect.element(page.getByText(/^\s*No card will be created/)).toBeVisible()
  await button('PM').click()
  await button('Save').click()
  await expect.element(button('Save')).not.toBeInTheDocument()
  expect(prepare.mock.lastCall).toMatchObject([{ recurring_id: 1, group_id: task.groups, ...monthly }])
  await expect.element(told).toHaveTextContent('every month on 30 at 01:30 PM')
})
