/*
 * Sends real paste and drop events through a mounted app that uses useImagePaste, and looks at
 * which of two mocks was called: ask for the dialog about a picture, info for the notice about
 * other files. The app shows a Markdown textarea and a plain paragraph, to tell the two drop
 * targets apart.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createApp, h, type App } from 'vue'
import { replaceService } from '@/app/registry'
import { rootScreen, Screen } from '@/app/screen'
import type { Card, Project } from '@/services/records'
import type { CardView } from '../view/useCardView'
import { ImagePasteService } from './imagePasteService'
import { useImagePaste } from './useImagePaste'

const info = vi.fn()
/**
 * Has a dismiss because useImagePaste calls it on the former dialog when another picture comes,
 * and on the last one when the screen ends.
 */
const ask = vi.fn((_card: unknown, _file: File) => Object.assign(Promise.resolve(), { dismiss() {} }))
const view = { target: { id: 7 } as Card, project: {} as Project, directiveEditable: true } as CardView
let app: App

beforeEach(() => {
  replaceService('swalService', { info })
  replaceService('currentUser', { id: 1 })
  replaceService('deviceSession', { person: 'ada' })
  replaceService('otherTabs', { on: () => () => {}, tell: () => {} })
  // Finding the picture in the event stays real. One empty destination will do, as useImagePaste
  // only asks whether there are any.
  const service = Object.assign(new ImagePasteService(), { openModal: ask, destinationsOf: () => [{}] })
  replaceService('imagePasteService', service)
  const setup = () => {
    useImagePaste(view, new Screen(rootScreen))
    return () => [h('textarea', { class: 'markdown-editor' }), h('p')]
  }
  app = createApp({ setup })
  app.mount(document.body.appendChild(document.createElement('div')))
})
// Ends the component's scope, and with it the listeners on the document, which would otherwise
// answer the events of a later test too.
afterEach(() => app.unmount())

function bring(kind: 'paste' | 'drop', selector: string, name: string, type: string): void {
  const data = new DataTransfer()
  data.items.add(new File(['x'], name, { type }))
  // The events must bubble to reach the listeners on the document, and be cancelable for
  // preventDefault to show in the result of dispatchEvent.
  const init = { bubbles: true, cancelable: true, clipboardData: data, dataTransfer: data }
  const target = document.querySelector(selector)!
  // dispatchEvent gives false once a listener has cancelled the event. As in a browser, the drop
  // follows only where dragover was accepted.
  if (kind === 'paste') target.dispatchEvent(new ClipboardEvent(kind, init))
  else if (!target.dispatchEvent(new DragEvent('dragover', init)))
    target.dispatchEvent(new DragEvent(kind, init))
}

test('a text in Markdown hands files on: a picture to the card, others to where they can go', () => {
  for (const kind of ['paste', 'drop'] as const) {
    bring(kind, 'textarea', 'a.png', 'image/png')
    expect(ask.mock.lastCall?.[1]).toMatchObject({ name: 'a.png' })
    bring(kind, 'textarea', 'plan.pdf', 'application/pdf')
    expect(info).toHaveBeenLastCalledWith(expect.any(String), 'plan.pdf')
    // Also empties the mocks after the last round, which the check on the paragraph below relies
    // on.
    vi.clearAllMocks()
  }
  bring('drop', 'p', 'a.png', 'image/png')
  expect(ask).not.toHaveBeenCalled()
})
