/*
 * Presses real keys in a browser and checks who gets them: the page, a dialog, a drop or nobody.
 * The tests share one `Hotkeys`, and what keeps them apart is a fresh `Screen` for each, whose end
 * takes the bindings made on it away again. Callbacks put their names into `heard` in the order in
 * which they run, so an expected list also proves that nothing else acted.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { defineComponent, h, nextTick } from 'vue'
import { Screen, useScreen } from '@/app/screen'
import { Dropdown } from '../drops/dropdown'
import { isTextField } from '../layers/focus'
import { dropRestOfLostText } from '../layers/lostField'
import { keepTypedAhead } from '../layers/typeAhead'
import { openModal } from '../modal'
import { Hotkeys, type Hotkey } from './hotkeys'

const hotkeys = new Hotkeys()
let screen: Screen
let heard: string[]

const key = (combo: string, name: string, more?: Partial<Hotkey>): Hotkey => ({
  combo,
  // Looks `heard` up only when the key comes, because a new array takes its place before each
  // test.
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
  // The newest, 'unwilling', is asked first and declines through `when`, so the key passes on to
  // 'new'. That one takes it, and 'old' is never asked.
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
  // The keys were kept in their order until the field came: 'x', 'y' and a Backspace leave 'x'.
  await expect.element(page.getByRole('textbox')).toHaveValue('x')
  drop.close()

  call()
  // This drop never opens. Escape gives it up together with the first x and is used up by that, so
  // 'way out' stays silent; only the second x reaches the page.
  await userEvent.keyboard('x{Escape}x')
  opener.remove()
  expect(heard).toEqual(['letter'])
})

test('a dialog keeps the keys from the page, and may use Escape itself', async () => {
  hotkeys.bind(screen, [key('x', 'page'), key('y', 'everywhere', { everywhere: true })])
  const dialog = openModal(binding('button', [key('esc', 'dialog')]))
  await userEvent.keyboard('xy{Escape}x')
  // Neither x gets past the dialog, while y does as it is bound `everywhere`. Escape goes to the
  // dialog's own binding.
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
  // The page allows the same keys in a text area, so nothing but the drop's hold on them keeps
  // 'page' out of the list.
  hotkeys.bind(screen, [key('mod+enter', 'page', { allowIn }), key('x', 'page', { allowIn })])
  const card = dropdown.open(document.body, screen, {
    openOn: 'hover',
    neverSheet: true,
    _closeOtherDrops: false,
  })
  await userEvent.keyboard('x{ControlOrMeta>}{Enter}{/ControlOrMeta}{Escape}')
  // The x is typed, as its binding in the drop has no `allowIn`. The hover card on top lets keys
  // pass because it doesn't contain the focused field, but Escape closes it and leaves the editor
  // open.
  expect(heard).toEqual(['save'])
  expect([editor.isOpened(), card.isOpened()]).toEqual([true, false])
})

describe('the rest of a text whose field has gone does nothing', () => {
  beforeAll(dropRestOfLostText)

  /** Each shows a field that has the focus, and answers what a colleague's change does to it. */
  const places: Record<string, () => () => void> = {
    'the title on a tile': () => {
      const tile = addFocused('<article tabindex="0"><textarea></textarea></article>')
      return () => tile.remove()
    },
    'the cell of a table': () => {
      const row = addFocused('<div tabindex="0"><input></div>')
      return () => {
        row.querySelector('input')!.remove()
        row.focus()
      }
    },
    'a comment in a window': () => {
      const dialog = openModal(binding('textarea', []))
      return () => dialog.close(undefined)
    },
    'a comment in the pane beside the board': () => {
      const pane = addFocused('<aside><div contenteditable="true"></div></aside>')
      // Here the field stays in the document and is only hidden, so being removed can't be the
      // only sign of a lost field.
      return () => (pane.hidden = true)
    },
  }
  function addFocused(markup: string): HTMLElement {
    document.body.insertAdjacentHTML('beforeend', markup)
    const place = document.body.lastElementChild as HTMLElement
    place.querySelector<HTMLElement>('textarea, input, [contenteditable]')!.focus()
    return place
  }

  test.each(Object.entries(places))('%s', async (_name, show) => {
    hotkeys.bind(screen, [key('x', 'x'), key('enter', 'enter')])
    const button = document.body.appendChild(document.createElement('button'))
    button.onclick = () => heard.push('pressed')
    // A focused button turns a blank or Enter into a click, so 'pressed' would reveal any key that
    // slips through.
    button.focus()
    const takeAway = show()
    await expect.poll(() => isTextField(document.activeElement)).toBe(true)
    await userEvent.keyboard('A word')
    takeAway()
    await nextTick()
    button.focus()
    await userEvent.keyboard('x {Enter}{Shift>}X{/Shift}')
    // Slowly, with a blank between the letters.
    const start = performance.now()
    const clock = vi.spyOn(performance, 'now')
    for (const [index, key] of [...' x'].entries()) {
      // The keys come 700 and 1400 ms after the start. The second is still dropped, so the pause
      // counts from the last key and not from the loss of the field.
      clock.mockReturnValue(start + 700 * (index + 1))
      await userEvent.keyboard(key)
    }
    clock.mockRestore()
    expect(heard).toEqual([])
    // An arrow key belongs to no text and ends the rest: the x after it acts, and the blank
    // presses the button.
    await userEvent.keyboard('{ArrowDown}x ')
    expect(heard).toEqual(['x', 'pressed'])
    button.remove()
  })

  test('but a key acts at once after a field that the user has closed, and after a pause', async () => {
    hotkeys.bind(screen, [key('x', 'x')])
    const closed = addFocused('<div><input></div>')
    closed.onkeydown = ({ key }) => key === 'Enter' && closed.remove()
    await userEvent.keyboard('A word{Enter}x')
    expect(heard).toEqual(['x'])

    const lost = addFocused('<div><input></div>')
    await userEvent.keyboard('A word')
    lost.remove()
    await userEvent.keyboard('x')
    // The spy still passes the real time on while the argument is worked out; after that the clock
    // stands 1100 ms ahead. Both letters act although no time passes between them, so one pause
    // ends the rest for good.
    const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 1100)
    await userEvent.keyboard('xx')
    clock.mockRestore()
    expect(heard).toEqual(['x', 'x', 'x'])
  })
})
