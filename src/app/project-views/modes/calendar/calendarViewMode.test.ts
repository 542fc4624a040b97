/*
 * Walks through the date fields of the calendar menu as a user would: turn off all but one, try to
 * turn off that one, open the menu again and turn another on. The steps build on each other, so
 * their order matters.
 */
import { expect, it } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import '@/app/cardModules'
import type { MenuItemSpec } from '@/app/common/menu'
import '@/app/project-roles'
import '@/app/project/board'
import { makeBoardScope } from '@/app/project/board/boardScope'
import { signIn } from '@/app/project/fixtures'
import { replaceService, services } from '@/app/registry'
import { Screen } from '@/app/screen'
import { activeDateFields, calendarViewMode } from './calendarViewMode'
import { modeOptions } from '../modeMenuItems'
import { boardDateFields } from '../timeline/timelineViewMode'

type Item = Exclude<MenuItemSpec, string>

replaceService('router', createRouter({ history: createMemoryHistory(), routes: [] }))
replaceService('connectivity', { offline: false })
replaceService('currentUser', { isAuthenticated: () => true })

it('shows the chosen date fields, and never none', async () => {
  const { boardContext, cardModelStore, projectStoreLoader } = services
  await signIn('ada')
  const opened = await projectStoreLoader.loadBoard('spring-launch', null)
  boardContext.bind(
    makeBoardScope({ screen: new Screen(), ...opened, editable: true, withLocalStorage: false }),
  )
  const [due] = boardDateFields()
  const model = cardModelStore.getProjectModel(boardContext.getProject())
  // The board gets a second date field, a copy of the first with its own id and name.
  cardModelStore.update(model, { attributes: [...model.attributes, { ...due, id: 9000, name: 'Review' }] })

  const open = calendarViewMode().menu!().config as () => () => Item[]
  let items = open()
  const toggle = (name: string) => (items().find(({ label }) => label === name)!.toggle as () => void)()
  const warns = () => items().some((item) => item.desc && item.enabled!(item, {}))
  const active = () => activeDateFields().map(({ name }) => name)

  expect(active()).toEqual(expect.arrayContaining(['Due date', 'Review']))
  // The names are collected before the first toggle, so the loop isn't disturbed by the changes it
  // makes.
  for (const name of active()) if (name !== 'Review') toggle(name)
  expect([modeOptions().active_date_attr_ids, warns()]).toEqual([[9000], false])
  // Refused: the field stays on and the warning appears.
  toggle('Review')
  expect([active(), warns()]).toEqual([['Review'], true])
  // Opening the menu anew clears the warning.
  items = open()
  expect(warns()).toBe(false)
  toggle('Due date')
  // The order is that of the board's fields, not that in which they were turned on.
  expect(active()).toEqual(['Due date', 'Review'])

  // A stored id that no field has leads to the first field alone, not to all of them.
  modeOptions().update('active_date_attr_ids', [9999])
  expect(active()).toEqual(['Due date'])
})
