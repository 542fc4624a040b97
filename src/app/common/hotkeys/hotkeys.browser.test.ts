import { afterEach, beforeEach, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { defineComponent, h } from 'vue'
import { Screen, useScreen } from '@/app/screen'
import { Dropdown } from '../drops/dropdown'
import { openModal } from '../modal'
import { Hotkeys, type Hotkey } from './hotkeys'
import { keepTypedAhead } from './typeAhead'

const hotkeys = new Hotkeys()
let screen: Screen
let heard: string[]

const key = (combo: string, name: string, more?: Partial<Hotkey>): Hotkey => ({
  combo,
  callback: () => heard.push(name),
  ...more,
})
/** As the card view does, it takes its place below a screen of the page. */
const binding = (tag: string, keys: Hotkey[]) =>
  defineComponent(() => {
    hotkeys.bind(useScreen(screen), keys)
    return () => h(tag, { autofocus: true })
  })

beforeEach(() => {
  screen = new Screen()
  heard = []
})
afterEach(() => screen.end())

test('a key goes to the newest binding that wants it, and to no other', async () => {
  hotkeys.bind(screen, [key('x', 'old'), key('x', 'new'), key('x', 'unwilling', { when: () => false })])
  await userEvent.keyboard('x')
  expect(heard).toEqual(['new'])
})

test('what is typed while a drop is on its way waits for it, and goes with it when it is given up', async () => {
  keepTypedAhead()
  hotkeys.bind(screen, [key('x', 'letter'), key('esc', 'way out')])
  const opener = document.body.appendChild(document.createElement('button'))
  const call = () => {
    opener.focus()
    const content = () => h('input', { autofocus: true })
    const drop = new Dropdown().open(opener, screen, { _autoOpen: false, content })
    drop.render()
    return drop
  }

  const drop = call()
  await userEvent.keyboard('xy{Backspace}')
  opener.click()
  expect(drop.isOpened()).toBe(false)
  drop.open()
  await expect.element(page.getByRole('textbox')).toHaveValue('x')
  drop.close()

  call()
  await userEvent.keyboard('x{Escape}x')
  opener.remove()
  expect(heard).toEqual(['letter'])
})

test('a dialog keeps the keys from the page, and may use Escape itself', async () => {
  hotkeys.bind(screen, [key('x', 'page'), key('y', 'everywhere', { everywhere: true })])
  const dialog = openModal(binding('button', [key('esc', 'dialog')]))
  await userEvent.keyboard('xy{Escape}x')
  expect(heard).toEqual(['everywhere', 'dialog'])
  dialog.close(undefined)
  await userEvent.keyboard('x{Escape}')
  expect(heard).toEqual(['everywhere', 'dialog', 'page'])
})

test('the keys of an editor in a drop work, also below a hover card', async () => {
  const allowIn: Hotkey['allowIn'] = ['TEXTAREA']
  const dropdown = new Dropdown()
  const editor = dropdown.open(document.body, screen, {
    content: binding('textarea', [key('mod+enter', 'save', { allowIn }), key('x', 'typed')]),
  })
  hotkeys.bind(screen, [key('mod+enter', 'page', { allowIn }), key('x', 'page', { allowIn })])
  const card = dropdown.open(document.body, screen, {
    openOn: 'hover',
    neverSheet: true,
    _closeOtherDrops: false,
  })
  await userEvent.keyboard('x{ControlOrMeta>}{Enter}{/ControlOrMeta}{Escape}')
  expect(heard).toEqual(['save'])
  expect([editor.isOpened(), card.isOpened()]).toEqual([true, false])
})
