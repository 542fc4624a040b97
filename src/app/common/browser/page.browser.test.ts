/*
 * Tries out the window title, theme stylesheets, file conversion, popups and PDF export against a
 * real page. Window.open and the click on the download link are replaced, so that no window opens
 * and no file is saved, while their arguments and targets can still be looked at.
 */
import { expect, it, vi } from 'vitest'
import { Screen } from '@/app/screen'
import { Dismissed } from '../modal'
import { WebBrowserPopup } from './browserPopup'
import { DocumentTitle } from './documentTitleService'
import { domToCanvas } from './domToCanvas'
import { FileBase64Converter } from '../files/FileBase64Converter'
import { StylesheetService } from '../colors/stylesheetService'

it('names the open screen and the unread items in the window title', () => {
  document.title = 'Morvane'
  const title = new DocumentTitle()
  const screen = new Screen()
  title.updateSubtitle('Sprint')
  // The stack now holds null and "Sprint"; the end of the screen takes "Sprint" back.
  title.subtitleOnScope(screen, 'Card')
  title.updateBadge(0)
  expect(document.title).toBe('(0) Card | Morvane')
  screen.end()
  expect(document.title).toBe('(0) Sprint | Morvane')
  title.revertSubtitle()
  // The first revert has popped the null, so this one finds the stack empty and must change
  // nothing.
  title.revertSubtitle()
  title.clearBadge()
  expect(document.title).toBe('Morvane')
})

it('makes one stylesheet for each theme, from colours alone', () => {
  const sheets = new StylesheetService()
  const before = document.head.querySelectorAll('style').length
  const template = vi.fn(({ wrappercls, color }) => `.${wrappercls} { color: ${color} }`)
  const element = document.body.appendChild(document.createElement('p'))
  // What follows the colour would close the rule and start another if it reached the stylesheet as
  // it stands.
  element.className = sheets.createTheme('theme-1', 'rgb(1,2,3) } * { display: none', template)
  sheets.createTheme('theme-1', '#ffffff', template)
  sheets.createTheme('theme-2', 'no colour', template)
  // Neither the repeated theme name nor the text that is no colour may get as far as the template.
  expect(template).toHaveBeenCalledOnce()
  expect(getComputedStyle(element).color).toBe('rgb(1, 2, 3)')
  sheets.remove('theme-1')
  expect(document.head.querySelectorAll('style')).toHaveLength(before)
})

it('puts picked files into a request', async () => {
  const file = (name: string) => new File(['hi'], name, { type: 'text/plain' })
  const values = { text: 'a', none: null, file: file('1.txt'), nested: { list: [file('2.txt')] } }
  const content = 'data:text/plain;base64,aGk='
  // The same object comes back: files are replaced in place, at any depth, by pairs of name and
  // content.
  expect(await FileBase64Converter.convertMany(values)).toBe(values)
  expect(values).toEqual({
    text: 'a',
    none: null,
    file: ['1.txt', content],
    nested: { list: [['2.txt', content]] },
  })
})

it('settles an authorisation when the other site has come back', async () => {
  const popup = new WebBrowserPopup()
  const close = vi.fn()
  const open = vi.spyOn(window, 'open').mockReturnValue({ close } as never)
  const first = popup.open('/authorize', { width: 1000 })
  expect(open.mock.calls[0][2]).toMatch(/^width=1000,height=600,/)
  // No await is needed before this, because open stores the promise's two functions before it
  // returns.
  popup.callback(true)
  await first
  expect(close).toHaveBeenCalledOnce()
  // A second opening replaces the stored functions, so the refusal reaches this promise and not
  // the settled first one.
  const second = popup.open('/authorize')
  popup.callback(false)
  await expect(second).rejects.toBeInstanceOf(Dismissed)
})

it('saves a drawing as a PDF document', async () => {
  const click = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {})
  const canvas = Object.assign(document.createElement('canvas'), { width: 96, height: 48 })
  canvas.getContext('2d')!.fillRect(0, 0, 96, 48)
  await domToCanvas.downloadAsPdf(canvas, 'Plan')

  // The link is never added to the page; the spy's record of what it was called on is the only way
  // to it.
  const { download, href } = click.mock.contexts[0] as HTMLAnchorElement
  click.mockRestore()
  expect(download).toBe('Plan.pdf')
  // The blob's address is released a minute after the click, so it can still be fetched here. The
  // picture keeps its 96 by 48 pixels inside the document.
  expect(await (await fetch(href)).text()).toMatch(/^%PDF-[^]*\/Width 96\s+\/Height 48/)
})
