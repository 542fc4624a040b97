// Takes the videos of the tour and of empty screens, and the previews of the sample templates, from the running application.
/* global createImageBitmap, document, MediaRecorder */
import { writeFile } from 'node:fs/promises'
import { withApplication } from '../bench/application.ts'

/**
 * The slash at the end matters: without it, `new URL(name, folder)` would replace `media` instead
 * of going into it.
 */
const folder = new URL('../server/sample/media/', import.meta.url)
const tourWindow = { viewport: { width: 900, height: 550 } }
const placeholderWindow = { viewport: { width: 1200, height: 620 } }
const previewWindow = { viewport: { width: 1560, height: 460 } }
const secondsPerPicture = 1.6

/**
 * A string has to match the whole name, so 'List' doesn't find a longer name that contains it; a
 * pattern may match a part.
 */
const button = (page, name) => page.getByRole('button', { name, exact: typeof name === 'string' }).first()

/** What each step of the tour shows: `snap` takes a picture, `press` takes one with a ring around what it then clicks. */
const tour = [
  async ({ page, snap, press }) => {
    await press(button(page, 'Add card'))
    await page.keyboard.type('Book a meeting room')
    // The picture has to come before Enter, while the typed title still stands in its field.
    await snap()
    await page.keyboard.press('Enter')
    await page.keyboard.press('Escape')
    await press(page.getByRole('article', { name: 'Book a meeting room' }))
    await snap()
  },
  async ({ page, snap, press }) => {
    await press(button(page, 'Kanban'))
    await press(button(page.getByRole('dialog'), 'List'))
    await snap()
    await button(page.getByRole('navigation'), 'Calendar').click()
    await snap()
  },
  async ({ page, snap, press }) => {
    await page.getByRole('article').first().click()
    await press(
      page.getByRole('button', { name: 'Add field', exact: true }).filter({ visible: true }).first(),
    )
    await snap()
  },
  async ({ page, snap, press }) => {
    await press(button(page.getByRole('navigation'), 'Help'))
    await snap()
  },
]

/**
 * The wheel scrolls whatever lies under the pointer, so the pointer has to be over the content
 * first.
 */
const scrollDown = (page) => page.mouse.move(700, 130).then(() => page.mouse.wheel(0, 380))

/** What an empty screen can become: a view of Ada's, in a workspace or across them, and what she does there. */
const placeholders = {
  report: { project: 'spring-launch', view: 'How far are we?', shows: 'Open cards', play: scrollDown },
  'global-report': { view: 'At a glance', shows: 'Open cards', play: scrollDown },
  logs: { project: 'spring-launch', view: 'Hours', shows: 'Ben Okafor', play: scrollDown },
  forms: {
    project: 'support-desk',
    view: 'Forms',
    shows: 'Create new form',
    play: (page) => button(page, 'Edit').click(),
  },
}

/** Runs in a page, whose browser is the encoder: one picture becomes a WebP, several a video. */
async function encode({ pictures, seconds, format }) {
  // Playwright sends this function to the page as text, so it can use only its argument and the
  // page's globals, no constant of this module. Pictures and result travel as base64 strings,
  // which survive that passage.
  const images = await Promise.all(
    pictures.map((bytes) => createImageBitmap(new Blob([Uint8Array.fromBase64(bytes)]))),
  )
  // The first picture sets the size for all. A larger one would be cut off and a smaller one would
  // leave the edges of the one before, so the shots of a video need equal sizes.
  const { width, height } = images[0]
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const draw = (image) => canvas.getContext('2d').drawImage(image, 0, 0)
  const written = async (blob) => new Uint8Array(await blob.arrayBuffer()).toBase64()
  draw(images[0])
  if (images.length === 1) return written(await new Promise((done) => canvas.toBlob(done, 'image/webp', 0.8)))

  const recorder = new MediaRecorder(canvas.captureStream(), {
    mimeType: `video/${format};codecs=vp9`,
    videoBitsPerSecond: 150_000,
  })
  // Started without a time slice, the recorder hands over its data in one piece after `stop`, so a
  // promise for a single event is enough.
  const recorded = new Promise((done) => (recorder.ondataavailable = done))
  recorder.start()
  // The encoder sharpens a picture over several frames.
  for (const image of images.flatMap((image) => Array(8).fill(image))) {
    draw(image)
    // With 1.6 seconds a picture, each of its 8 drawings stands for 200 ms; two pictures make a
    // video of about 3.2 seconds. Recording takes as long as the video plays.
    await new Promise((done) => setTimeout(done, (seconds * 1000) / 8))
  }
  recorder.stop()
  return written((await recorded).data)
}

await withApplication(async ({ browser, url, openAs }) => {
  const encoder = await browser.newPage()
  async function save(name, shots) {
    const pictures = shots.map((shot) => shot.toString('base64'))
    // The extension chooses the container: `tour/tour1.webm` gives `webm`. For a single shot it
    // has no effect, as `encode` then writes WebP.
    const data = Buffer.from(
      await encoder.evaluate(encode, { pictures, seconds: secondsPerPicture, format: name.split('.').pop() }),
      'base64',
    )
    await writeFile(new URL(name, folder), data)
    console.log(`${name}: ${Math.round(data.length / 1000)} kB`)
  }

  async function ask(path, body, token) {
    const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` }
    // With a body this is a POST; with null or nothing it is a GET.
    return (
      await fetch(url + path, { headers, ...(body && { method: 'POST', body: JSON.stringify(body) }) })
    ).json()
  }

  /** The board of a fresh copy, on a plain ground. */
  async function openCopy({ id, title }, device) {
    const { token } = await ask('/test/token', { user: 'chiara' })
    const { slug } = await ask('/api/1.0/projects', { title, template_id: id }, token)
    await ask('/test/project', { project: slug, image_cover_url: null })
    const page = await openAs('chiara', `/p/${slug}`, device)
    // Cards show that the board has loaded, so a template has to contain at least one or this wait
    // times out.
    await page.getByRole('article').first().waitFor()
    return page
  }

  async function shoot(page, clip) {
    // Content that is there may still be moving or loading pictures; the pause lets it settle.
    // Without `clip` the picture covers the whole window.
    await page.waitForTimeout(1500)
    return page.screenshot({ clip })
  }

  for (const [name, { project, view, shows, play }] of Object.entries(placeholders)) {
    const { token } = await ask('/test/token', { user: 'ada' })
    // A board's answer holds its views among other things, while the views across workspaces come
    // as the list itself.
    const views = project
      ? (await ask(`/api/1.0/projects/${project}/board`, null, token)).views
      : await ask('/api/1.0/views', null, token)
    // Views are found by their name in the sample data: if one is renamed there, `placeholders`
    // has to follow, or this line throws.
    const { id } = views.find((saved) => saved.name === view)
    const page = await openAs(
      'ada',
      project ? `/p/${project}?view=${id}` : `/search?v=${id}`,
      placeholderWindow,
    )
    await page.getByRole('main').getByText(shows).first().waitFor()
    const snap = async () => shoot(page, await page.getByRole('main').boundingBox())
    // Two pictures make the video: the screen as it opens, and after `play`.
    const shots = [await snap()]
    await play(page)
    shots.push(await snap())
    await page.close()
    for (const format of ['mp4', 'webm']) await save(`tour/placeholder-${name}.${format}`, shots)
  }

  const library = await ask('/api/1.0/template-library?per_page=100')
  // The order matters beyond this loop: the tour below is played on the first of these templates.
  const templates = library.filter(({ preview_media_url }) => preview_media_url)
  for (const template of templates) {
    const page = await openCopy(template, previewWindow)
    await save(`templates/${template.slug}.webp`, [
      await shoot(page, await page.getByRole('main').boundingBox()),
    ])
    await page.close()
  }

  for (const [index, play] of tour.entries()) {
    // Each step gets its own copy, so what one step adds or switches can't show up in the next.
    const page = await openCopy(templates[0], tourWindow)
    const shots = []
    const snap = async () => shots.push(await shoot(page))
    async function press(target) {
      await target.evaluate(({ style }) => (style.outline = '4px solid #f5a623'))
      await snap()
      // The ring goes before the click, because the click may take the element off the page, and
      // so that later pictures don't show it.
      await target.evaluate(({ style }) => (style.outline = ''))
      await target.click()
    }
    await play({ page, snap, press })
    await page.close()
    // The files count from 1. The first step takes four pictures, two by `press` and two by
    // `snap`, so `tour1.webm` lasts about 6.4 seconds.
    await save(`tour/tour${index + 1}.webm`, shots)
  }
})
