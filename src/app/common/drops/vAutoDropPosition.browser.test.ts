/*
 * Mounts the directive on a menu without a button and checks where a pointer event puts it.
 */
import { expect, it, onTestFinished } from 'vitest'
import { createApp, h, withDirectives } from 'vue'
import { replaceService } from '@/app/registry'
import { vAutoDropPosition } from './vAutoDropPosition'

it('a menu without a button opens at the pointer, towards the side that has room', () => {
  // Has to precede the mount, since the directive registers its resize handler as it is mounted.
  replaceService('optimizedWindowResize', { add() {}, remove() {} })
  const board = document.body.appendChild(document.createElement('div'))
  board.className = 'board'
  board.style.cssText = 'position: fixed; inset: 0; width: 300px; height: 300px'
  const content = h('p', { style: 'width: 100px; height: 50px; margin: 0' })
  const app = createApp(() =>
    withDirectives(h('div', { style: 'position: absolute' }, content), [[vAutoDropPosition]]),
  )
  app.mount(board)
  onTestFinished(() => {
    app.unmount()
    board.remove()
  })

  const detail = new MouseEvent('contextmenu', { clientX: 280, clientY: 40 })
  // Sent to the board because the directive listens on the menu's parent.
  board.dispatchEvent(new CustomEvent('show.morvane.contextmenu', { detail }))
  // From 280, a width of 100 would end at 380, past the board's 300, so the right edge goes to the
  // pointer; downwards 40 + 50 fits.
  expect(board.firstElementChild!.getBoundingClientRect()).toMatchObject({ right: 280, top: 40 })
})
