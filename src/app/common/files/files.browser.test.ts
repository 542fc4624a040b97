/*
 * Mounts the file components in a real browser and works them as a user would, through roles,
 * labels, keys and events. `show` puts one component on the page and hands back its props, so that
 * a test can change them while it is mounted. Services that reach outside the page are replaced or
 * spied on, and the expectations read either the page or the recorded calls. Dialogs, uploads and
 * the camera are called directly, without `show`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createApp, h, shallowReactive, withDirectives, type App, type Component } from 'vue'
import '..'
import '@/styles/tokens.css'
import { replaceService, services } from '@/app/registry'
import { ApiFailure, type OnFailure, type Send } from '@/services/apiTypes'
import type { Card } from '@/services/records'
import { appEvents } from '../appEvents'
import { FileGallery, FilePicker, useUpload, vTryImageSrc, type FileRecord } from '.'
import { fetchMissingPictures } from './missingPictures'

let app: App | undefined
/**
 * The render function reads these reactive props, so assigning to a key of the returned object
 * renders the component again. It is shallow: changing an array in place would go unnoticed, which
 * is why tests assign a new one.
 */
function show<Props extends object>(component: Component, given: Props): Props {
  const props = shallowReactive(given) as Props
  app = createApp(() => h(component, props))
  app.mount(document.body.appendChild(document.createElement('div')))
  return props
}
/**
 * Without `exact`, the name `one` would also find the button `Options of one`.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })

/**
 * A data URL loads without a network, and has a real size.
 */
const picture = 'data:image/svg+xml,%3Csvg xmlns="http://www.w3.org/2000/svg" width="300" height="200"/%3E'
/**
 * Pictures share one image; the fragment with the id keeps their addresses apart. The type is
 * compared in lower case because some tests give it in capitals.
 */
const file = (id: number, name: string, mimetype?: string): Partial<FileRecord> => ({
  id,
  name,
  mimetype,
  url: mimetype?.toLowerCase().startsWith('image')
    ? `${picture}#${id}`
    : `https://files.test/${name}?a=1&b=2`,
})

beforeEach(() => {
  replaceService('baseUrl', { join: (url) => url, absolute: (url) => url })
  replaceService('connectivity', { offline: false })
})
// `app` is undefined after tests that mount nothing. The application is unmounted before the page
// is emptied, so that its components can still clean up after themselves.
afterEach(() => {
  app?.unmount()
  app = undefined
  document.body.replaceChildren()
  vi.restoreAllMocks()
})

test('a gallery follows its files, sorted by name', async () => {
  const [a, b, c] = ['a', 'b', 'c'].map((name, index) => file(index, name))
  const names = () => [...document.querySelectorAll('.file-thumb-name')].map((name) => name.textContent)
  // The picked file has no id, and must still find its place by name: `aa.png` comes between `a`
  // and `b`.
  const props = show(FileGallery, { files: [c, a, b, new File([''], 'aa.png', { type: 'image/png' })] })
  expect(names()).toEqual(['a', 'aa.png', 'b', 'c'])
  props.files = [c, a]
  // Vue renders after the assignment, not during it, hence the wait.
  await vi.waitFor(() => expect(names()).toEqual(['a', 'c']))
  // What the owner gave is not marked as a stored file.
  expect(c).toMatchObject({ id: 2, fileTypeIcon: 'fa-file-o' })
})

test('a click shows a file within the application where it can, and else in a window of its own', async () => {
  // The spies return null and open nothing, so the gallery stays uncovered for the next click.
  const openWindow = vi.spyOn(window, 'open').mockReturnValue(null)
  const pdf = vi.spyOn(services.pdfModal, 'open').mockReturnValue(null as never)
  const video = vi.spyOn(services.videoModal, 'open').mockReturnValue(null as never)
  const url = (name: string) => `https://files.test/${name}?a=1&b=2`
  show(FileGallery, {
    files: [
      file(1, 'plan', 'application/PDF'),
      file(2, 'film', 'video/mp4'),
      file(3, 'note'),
      { ...file(4, 'elsewhere', 'application/pdf'), external: true },
      { id: 5, name: 'trap', url: 'javascript:alert(1)' },
      new File([''], 'picked.pdf', { type: 'application/pdf' }),
    ],
  })
  for (const name of ['plan', 'film', 'note', 'elsewhere', 'trap', 'picked.pdf']) await button(name).click()
  // `application/PDF` is recognised because the patterns ignore case. `elsewhere` is a PDF too,
  // but being external it must go to a window.
  expect(pdf.mock.calls).toEqual([[url('plan')]])
  expect(video.mock.calls).toEqual([[url('film'), 'video/mp4']])
  // The `javascript:` address must not be opened at all, and the picked file has no address to
  // open.
  expect(openWindow.mock.calls.map(([address]) => address)).toEqual([url('note'), url('elsewhere')])
})

test('pictures are leafed through from the one that was clicked', async () => {
  show(FileGallery, {
    files: [file(1, 'one', 'image/svg+xml'), file(2, 'two', 'IMAGE/SVG+XML'), file(3, 'text', 'text/csv')],
  })
  // The gallery holds two pictures and a text. Starting from `two`, the last picture, the right
  // arrow must wrap round to `one` and pass over the text.
  await button('two').click()
  await expect.element(page.getByAltText('two')).toBeVisible()
  await userEvent.keyboard('{ArrowRight}')
  await expect.element(page.getByAltText('one')).toBeVisible()
  await button('Close').click()
})

test('a picture becomes the cover of its card, if the user may edit it', async () => {
  const card = { id: 7, image_cover_url: null } as unknown as Card
  // Writes the changes into the card, so that the next opening of the menu sees the new cover.
  const update = vi.fn((card: Card, changes: Partial<Card>) => void Object.assign(card, changes))
  replaceService('cardActions', { update })
  replaceService('projectStore', { tryGetForCard: () => ({}) as never })
  // Kept in a variable because the test takes the right away further down.
  const rights = { canEditCard: () => true }
  replaceService('rolePermissions', rights)
  const files = [file(1, 'one', 'image/svg+xml'), file(2, 'film', 'video/mp4')]
  // `elements()` reads the page at once without waiting, so the menu must be visible first.
  const labels = async (name = 'one') => {
    await button(`Options of ${name}`).click()
    await expect.element(button('Download')).toBeVisible()
    return page
      .getByRole('dialog')
      .getByRole('button')
      .elements()
      .map((item) => item.textContent?.trim())
  }
  show(FileGallery, { files, card, showCover: true })
  expect(await labels('film')).toEqual(['Download'])
  // The menu has to go first: `labels` collects the buttons of any open dialog, and would mix the
  // two menus.
  await userEvent.keyboard('{Escape}')
  expect(await labels()).toEqual(['Use as card cover', 'Download'])
  await button('Use as card cover').click()
  expect(card.image_cover_url).toBe(files[0].url)
  expect(await labels()).toEqual(['Remove as card cover', 'Download'])
  await button('Remove as card cover').click()
  expect(update).toHaveBeenLastCalledWith(card, { image_cover_url: null })

  // `app` remembers one application. Without this, the second `show` would leave the first gallery
  // on the page, with a second set of equal buttons.
  app!.unmount()
  rights.canEditCard = () => false
  show(FileGallery, { files, card, showCover: true, showDelete: true })
  // `showCover` is still set, so the cover entry is missing for want of the right alone.
  expect(await labels()).toEqual(['Download', 'Delete'])
})

test.each(['drop', 'paste', 'change'])('files come by %s', async (kind) => {
  const onFiles = vi.fn<(files: File[]) => void>()
  const props = show(FilePicker, { onFiles, multiple: true, disabled: false })
  const data = new DataTransfer()
  for (const name of ['a.txt', 'b.txt']) data.items.add(new File(['text'], name))
  // Adds an item that is text and not a file; the expected names must not include it.
  data.setData('text/plain', 'no file')
  const input = document.querySelector('input')!
  // One function serves all three kinds: each event constructor picks the option it knows and
  // ignores the others, while `change` is read from the input. The result is false when a listener
  // has prevented the default.
  const arrive = () => {
    input.files = data.files
    const options = { bubbles: true, cancelable: true, dataTransfer: data, clipboardData: data }
    const Kind = { drop: DragEvent, paste: ClipboardEvent, change: Event }[kind]!
    return input.dispatchEvent(new Kind(kind, options))
  }
  arrive()
  expect(onFiles.mock.lastCall![0].map(({ name }) => name)).toEqual(['a.txt', 'b.txt'])
  if (kind === 'change') return
  props.disabled = true
  await vi.waitFor(() => expect(input.disabled).toBe(true))
  // The page must not give way to the file.
  expect(arrive()).toBe(false)
  // The one call is that from before the picker was disabled.
  expect(onFiles).toHaveBeenCalledOnce()
})

test('an upload shows its progress until it has ended, and tells why it failed', async () => {
  const { progress, upload } = useUpload()
  const seen: unknown[] = []
  // Stands in for a request: it reports 0 and 60 percent, noting what the screen shows after each,
  // and then either calls the failure handler and answers nothing, or answers with data.
  const send = (refusal?: ApiFailure) =>
    ((_done: null, failed: OnFailure, options: { onProgress: (percent: number) => void }) => {
      for (const percent of [0, 60]) {
        options.onProgress(percent)
        seen.push(progress.value)
      }
      if (refusal) failed(refusal)
      return Promise.resolve(refusal ? undefined : { data: 'stored' })
    }) as unknown as Send
  expect(await upload(send())).toBe('stored')
  // The reported 0 shows as 1, since `useUpload` raises it to at least 1; 60 stays, and the end
  // sets null.
  expect([...seen, progress.value]).toEqual([1, 60, null])
  expect(await upload(send(new ApiFailure(403, { error: 'No room left' })))).toBeUndefined()
  // The progress must also be cleared after a failure.
  expect(progress.value).toBeNull()
  await expect
    .element(page.getByRole('alertdialog'))
    .toHaveTextContent(/An error occured while uploading your file.*No room left/)
  await button('OK').click()
})

test('the camera takes one picture in its own shape and is switched off, however late it answers', async () => {
  const canvas = document.createElement('canvas')
  Object.assign(canvas, { width: 90, height: 160 })
  canvas.getContext('2d')!.fillRect(0, 0, 9, 9)
  const streams = [canvas.captureStream(30), canvas.captureStream(30)]
  // A stream counts as switched off once all its tracks have been stopped.
  const isOff = (stream: MediaStream) => stream.getTracks().every(({ readyState }) => readyState === 'ended')
  // Holds back the camera's answer until the test gives it, so that the dialog can be seen, or
  // closed, while still waiting.
  let answer!: (stream: MediaStream) => void
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(
    () => new Promise((resolve) => (answer = resolve)),
  )
  const picture = services.cameraModal.open()
  await expect.element(button('Capture')).toBeDisabled()
  answer(streams[0])
  await button('Capture').click()
  const taken = await picture
  expect(taken).toMatchObject({ name: 'capture.jpg', type: 'image/jpeg' })
  // The canvas of 90 by 160 is scaled by 5 to 450 by 800, which keeps its upright shape.
  expect(await createImageBitmap(taken)).toMatchObject({ width: 450, height: 800 })
  await vi.waitFor(() => expect(isOff(streams[0])).toBe(true))

  // The second round closes the dialog before the camera answers. The stream that comes afterwards
  // has no dialog left to show it, yet must be stopped, or the camera would stay on.
  const left = services.cameraModal.open()
  await button('Close').last().click()
  await expect(left).rejects.toThrow()
  // The dialog's video must be gone before the answer, or this would not test the late case.
  await vi.waitFor(() => expect(document.querySelector('video')).toBeNull())
  answer(streams[1])
  await vi.waitFor(() => expect(isOff(streams[1])).toBe(true))
})

test('a picture that fails is asked for again, ever more slowly, and shown once it is there', () => {
  vi.useFakeTimers()
  const Picture = (props: { url: string }) => withDirectives(h('img'), [[vTryImageSrc, props.url, '3']])
  Picture.props = ['url']
  // Counts the requests and fetches nothing, so `error` and `load` come only when the test sends
  // them.
  const asked = vi.spyOn(HTMLImageElement.prototype, 'src', 'set').mockImplementation(() => {})
  show(Picture, { url: 'https://files.test/late.png' })
  const image = document.querySelector('img')!
  const fail = () => image.dispatchEvent(new Event('error'))
  // Even steps fail the picture and stop 1 ms short of the retry; odd steps add that last
  // millisecond. The first retry thus comes at 1000 ms and the second at 1500 ms, and with the
  // request at mounting the counts run 1, 2, 2, 3.
  const times = [999, 1, 1499, 1].map((wait, index) => {
    if (index % 2 === 0) fail()
    vi.advanceTimersByTime(wait)
    return asked.mock.calls.length
  })
  expect(times).toEqual([1, 2, 2, 3])
  expect(image.style.display).toBe('none')
  fail()
  // After three requests it gives up: even a minute brings no fourth.
  vi.advanceTimersByTime(60_000)
  expect(asked).toHaveBeenCalledTimes(3)
  image.dispatchEvent(new Event('load'))
  expect(image.style.display).toBe('')
  // `afterEach` restores spies, but not the clock.
  vi.useRealTimers()
})

test('a picture that failed is asked for again when the connection is back', async () => {
  fetchMissingPictures()
  // Valid as an address but not as a picture, so it fails without a network.
  const src = 'data:image/png,lost'
  show(() => [src, picture].map((src) => h('img', { src })), {})
  await vi.waitFor(() => expect(document.querySelectorAll('[data-missing]')).toHaveLength(1))
  // Set only after mounting, so that the attributes Vue sets itself are not counted.
  const asked = vi.spyOn(HTMLImageElement.prototype, 'setAttribute')
  appEvents.emit('connectivityChanged', false)
  expect(asked).not.toHaveBeenCalled()
  appEvents.emit('connectivityChanged', true)
  // Setting the same address again makes the browser fetch it anew. The picture that loaded is
  // left alone.
  expect(asked).toHaveBeenCalledExactlyOnceWith('src', src)
})
