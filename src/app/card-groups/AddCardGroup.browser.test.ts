/*
 * Tests the form that adds a group while the server is still silent. Creating is replaced by
 * promises that the tests settle by hand, so they can type on in between and then see what becomes
 * of that text after a refusal or a success.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createApp, h } from 'vue'
import { unsavedTexts } from '@/app/common/text/composing/unsavedTexts'
import type { BoardGroupBy } from '@/app/project/board/BoardGroupBy'
import { services } from '@/app/registry'
import { project } from '@/gallery/examples/workspaces'
import { ApiFailure } from '@/services/apiTypes'
import type { CardGroup } from '@/services/records'
import AddCardGroup from './AddCardGroup.vue'

function show(props: object) {
  const groupBy = { getName: () => 'stage', getGroupType: () => ({ id: 1 }) } as unknown as BoardGroupBy
  const app = createApp(() =>
    h(AddCardGroup, { groupBy, groupsCount: 1, board: project.top_level_card, ...props }),
  )
  app.mount(document.body.appendChild(document.createElement('div')))
  // The unsaved texts are shared across tests and would otherwise turn up in the next one.
  onTestFinished(() => {
    app.unmount()
    unsavedTexts.clear()
  })
  return page.getByRole('button', { name: 'Add new stage' }).click()
}

test('the next group is named before the server has answered, and a refused name comes back', async () => {
  const refusals: ((failure: Error) => void)[] = []
  const create = vi
    .spyOn(services.cardGroupActions, 'create')
    .mockImplementation(() => new Promise((_, refuse) => refusals.push(refuse)))
  await show({})
  const title = page.getByPlaceholder('Add a stage')
  // One group exists, so "Stage 2" is suggested first. `groupsCount` stays 1, so "Stage 3" shows
  // that the group still being made is counted too.
  for (const [suggested, name] of Object.entries({ 'Stage 2': 'Ideas', 'Stage 3': 'Done' })) {
    await expect.element(title).toHaveValue(suggested)
    await title.fill(name)
    await userEvent.keyboard('{Tab}')
  }
  await expect.element(title).toHaveValue('Stage 4')
  expect(create.mock.calls.map(([, , name]) => name)).toEqual(['Ideas', 'Done'])
  // Only the first creation is refused, and its name takes the place of the untouched suggestion
  // "Stage 4".
  refusals[0](new ApiFailure(400))
  await expect.element(title).toHaveValue('Ideas')
})

test('cards typed before the server has made their group are there when their own field is', async () => {
  let made = (_group: CardGroup) => {}
  const create = vi
    .spyOn(services.cardGroupActions, 'create')
    .mockImplementation(() => new Promise((resolve) => (made = resolve)))
  const onGroupAdded = vi.fn()
  await show({ closeEditorOnEnter: true, onGroupAdded })
  // "Roof" names the group, the second Enter adds nothing, and "Wo" is still unfinished when the
  // server answers.
  await userEvent.keyboard('Roof{Enter}{Enter}Tin{Enter}Wo')
  made({ id: 7 } as CardGroup)
  await vi.waitFor(() => expect(onGroupAdded).toHaveBeenCalledExactlyOnceWith(true))
  await userEvent.keyboard('od')
  const cards = document.body.appendChild(document.createElement('input'))
  onTestFinished(() => cards.remove())
  // Plays the part of the new group's own card field: once it takes the focus, the typed lines
  // must be stored under the id 7.
  cards.focus()
  expect(unsavedTexts.get(`card-${project.top_level_card.id}-7`)).toBe('Tin\nWood')
  expect(create.mock.lastCall![2]).toBe('Roof')
  await expect.element(page.getByRole('button', { name: 'Add new stage' })).toBeVisible()
})
