/*
 * Opens real dialogs and a menu in the browser and checks what leaving the page, the back gesture
 * and Escape close. `open` holds the names of the dialogs whose promise hasn't settled yet, which
 * is why the checks poll it.
 */
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { h } from 'vue'
import { Screen } from '@/app/screen'
import { Dropdown } from '../drops/dropdown'
import { openModal, type ModalOptions } from '../modal'
import { closeNewest, closeWithPage, watchBackGesture } from './closing'

let open: string[] = []
const forget = (name: string) => () => void (open = open.filter((other) => other !== name))

function show(name: string, options?: ModalOptions, content = h('button', name)): void {
  open.push(name)
  openModal({ render: () => content }, {}, options).then(forget(name), forget(name))
}

test('menus and dialogs go with their page, unless they belong to the application', async () => {
  show('settings', { keyboard: false })
  show('announcement', { ofApplication: true })
  // Its refusal to close doesn't count when the page goes.
  const menu = new Dropdown().open(document.body, new Screen(), { beforeClose: () => false })
  closeWithPage()
  await expect.poll(() => open).toEqual(['announcement'])
  expect(menu.isOpened()).toBe(false)
  closeNewest()
  await expect.poll(() => open).toEqual([])
})

test('each "Back" closes one thing, and Escape no more than it did', async () => {
  let watcher!: { requestClose(): void }
  const { CloseWatcher } = window as unknown as { CloseWatcher: new () => typeof watcher }
  // Each change of what is open makes a new watcher, so the stub keeps the latest one for the test
  // to trigger. An arrow function couldn't be called with `new`.
  vi.stubGlobal('CloseWatcher', function () {
    return (watcher = new CloseWatcher())
  })
  watchBackGesture()
  show('card')
  show('form', { keyboard: false })
  // An editor has a use of its own for the key.
  const field = h('input', { autofocus: true, onKeydown: (event: Event) => event.stopPropagation() })
  show('editor', {}, field)

  // The field stops the key before a dialog hears it, and a close that the watcher reports along
  // with Escape is ignored.
  await userEvent.keyboard('{Escape}')
  expect(open).toEqual(['card', 'form', 'editor'])
  for (const left of [['card', 'form'], ['card'], []]) {
    watcher.requestClose()
    await expect.poll(() => open).toEqual(left)
  }
  expect(closeNewest()).toBe(false)
})
