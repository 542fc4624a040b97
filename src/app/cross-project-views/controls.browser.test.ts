/*
 * Mounts the search box and the workspace chooser in a browser page and checks when they call
 * onChange and with what. The services are replaced once, before any test runs. Each test calls
 * `show`, which mounts a new app and hands back its props, so that the test can play the parent;
 * afterEach unmounts that app. The `asked` mock is shared and not reset here, so the test that
 * expects exactly one call has to run before others that open the box.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createApp, h, shallowReactive, type App, type Component } from 'vue'
import { shareAppContext } from '@/app/common/layers/mountApart'
import { replaceService, services } from '@/app/registry'
import type { FilterScope, Project } from '@/services/records'
import '@/styles/tokens.css'
import { workspaces } from './testWorkspaces'
import CardsViewProjectsBtn from './scopes/CardsViewProjectsBtn.vue'
import CardsViewSearchBox from './search-box/CardsViewSearchBox.vue'

const { projectStore } = services
const asked = vi.fn(() => ({ get: () => Promise.resolve({ data: { Stage: 'context' } }) }))
replaceService('searchService', { list_filterable_fields: { prepare: asked } } as never)
replaceService('connectivity', { offline: false })
replaceService('interfaceTheme', { getColor: () => '#123456' })
replaceService('projectOfflineAvailability', { isAvailable: () => false })
replaceService('appContext', {
  focus: 'org',
  teams: [
    { uuid: 'acme', name: 'Acme', store: projectStore.scoped({ dashboard_group: 5, is_archived: false }) },
  ] as never,
})

let app: App
afterEach(() => app.unmount())

function show(component: Component, filter_scopes: FilterScope[]) {
  const onChange = vi.fn()
  // Only the top level is reactive, so a test has to assign a whole new `view`; changing its
  // filter in place would go unnoticed.
  const props = shallowReactive({ view: { id: 1, filter: 'old', filter_scopes }, onChange })
  app = createApp(() => [h('button', 'Elsewhere'), h(component, props)]).use(shareAppContext)
  app.mount(document.body.appendChild(document.createElement('main')))
  return { props, onChange }
}
const button = (name: string | RegExp) => page.getByRole('button', { name })

test('the box tells a changed query once, and keeps what is typed while its search runs', async () => {
  const { props, onChange } = show(CardsViewSearchBox, [['org', 5]])
  const box = page.getByRole('textbox')
  // This differs from the stored `old` by blanks alone, so leaving the box must not count as a
  // change.
  await box.fill(' old ')
  await expect.element(button('Stage')).toBeVisible()
  await button('Elsewhere').click()
  await expect.element(button('Stage')).not.toBeInTheDocument()
  expect(onChange).not.toHaveBeenCalled()

  await box.fill('new')
  await userEvent.keyboard('{Enter} and')
  // The parent hands back the `new` it was told while ` and` is already typed. Were the box to
  // take that value over, the second call could not hold `new and more`.
  props.view = { ...props.view, filter: 'new' }
  await userEvent.keyboard(' more')
  await button('Elsewhere').click()
  expect(onChange.mock.calls).toEqual([['new'], ['new and more']])
  expect(asked).toHaveBeenCalledExactlyOnceWith({ filter_scopes: 'org:5' })
})

test('the box goes on being typed in when the click on it ends a choice of workspaces', async () => {
  const { props } = show(CardsViewSearchBox, [['org', 5]])
  await page.getByRole('textbox').click()
  // The new scopes arrive while the box has the focus. Typing must simply go on: `old` plus `
  // lamp` gives `old lamp`.
  props.view = { ...props.view, filter_scopes: [['projects', 1]] }
  await expect.element(button('Stage')).toBeVisible()
  await userEvent.keyboard(' lamp')
  await expect.element(page.getByRole('textbox')).toHaveValue('old lamp')
})

test('a choice of workspaces is told when the menu closes, and an empty one never', async () => {
  const { onChange } = show(CardsViewProjectsBtn, [['projects', workspaces.launch.id]])
  const warning = page.getByText('You must select at least one workspace.')
  await button('Workspaces (1)').click()
  // With one workspace chosen, the click on the team clears the choice instead of completing it.
  await page.getByRole('checkbox', { name: 'Acme' }).click()
  await expect.element(warning).toBeVisible()
  await userEvent.keyboard('{Escape}')

  await button('Workspaces (0)').click()
  // The search hides Launch, yet the next click on Acme still chooses both workspaces, 1 and 2.
  await page.getByRole('textbox').fill('desk')
  await expect.element(page.getByRole('checkbox', { name: 'Launch' })).not.toBeInTheDocument()
  await page.getByRole('checkbox', { name: 'Acme' }).click()
  await expect.element(warning).not.toBeInTheDocument()
  // Covers both the earlier closing with nothing chosen and the new choice while its menu is still
  // open.
  expect(onChange).not.toHaveBeenCalled()
  await userEvent.keyboard('{Escape}')
  expect(onChange.mock.calls.map(([chosen]) => (chosen as Project[]).map(({ id }) => id))).toEqual([[1, 2]])
})
