import { expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createApp, h } from 'vue'
import type { BoardGroupBy } from '@/app/project/board/BoardGroupBy'
import { services } from '@/app/registry'
import { project } from '@/gallery/examples/workspaces'
import { ApiFailure } from '@/services/apiTypes'
import AddCardGroup from './AddCardGroup.vue'

test('the next group is named before the server has answered, and a refused name comes back', async () => {
  const refusals: ((failure: Error) => void)[] = []
  const create = vi
    .spyOn(services.cardGroupActions, 'create')
    .mockImplementation(() => new Promise((_, refuse) => refusals.push(refuse)))
  const groupBy = { getName: () => 'stage', getGroupType: () => ({ id: 1 }) } as unknown as BoardGroupBy
  const props = { groupBy, groupsCount: 1, board: project.top_level_card }
  const app = createApp(() => h(AddCardGroup, props))
  app.mount(document.body.appendChild(document.createElement('div')))
  onTestFinished(() => app.unmount())

  await page.getByRole('button', { name: 'Add new stage' }).click()
  const title = page.getByPlaceholder('Add a stage')
  for (const [suggested, name] of Object.entries({ 'Stage 2': 'Ideas', 'Stage 3': 'Done' })) {
    await expect.element(title).toHaveValue(suggested)
    await title.fill(name)
    await userEvent.keyboard('{Tab}')
  }
  await expect.element(title).toHaveValue('Stage 4')
  expect(create.mock.calls.map(([, , name]) => name)).toEqual(['Ideas', 'Done'])
  refusals[0](new ApiFailure(400))
  await expect.element(title).toHaveValue('Ideas')
})
