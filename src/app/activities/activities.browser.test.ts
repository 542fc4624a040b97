/*
 * The stream of a card is mounted in a real browser and judged by what a reader sees, clicks and
 * types. Each call of show() fills a new activity store and mounts a component on the one shared
 * root; the store it returns lets a test add or remove items while they are on screen. Services
 * and drafts live outside the mounted app, so they outlast an unmount: several tests rely on that
 * to find a text again, and those that switch the language or the shared mode set it back when
 * they finish.
 */
import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createApp, h, type Component } from 'vue'
import '@/app/activities'
import '@/app/activities/withCards'
// Until its code is there, another editor takes its place.
import '@/app/common/rich-text/RichTextEditor.vue'
import '@/app/common/withCards'
import { readDraft } from '@/app/common/text'
import { keepDraft } from '@/app/common/text/composing/drafts'
import { translation } from '@/app/common/translation'
import { makeCard } from '@/app/card/store/fixtures'
import type { OnRefusedComment } from '@/app/card/cardActions/cardComments'
import { replaceService, services, type Services } from '@/app/registry'
import { rootScreen } from '@/app/screen'
import '@/app/user'
import { fillStores, people, standInForBoard } from '@/gallery/examples/cards'
import type { Activity, CardComment, StreamItem } from '@/services/records'
import { outdateRequests } from '@/store/sharedRequests'
import CardStreamBox from './CardStreamBox.vue'
import CommentComposer from './entries/CommentComposer.vue'
import ActivityList from './list/ActivityList.vue'

const opened: string[] = []
standInForBoard((what) => opened.push(what))
fillStores()
const [me, other] = people
replaceService('currentUser', { id: me.id })
// Nobody is mentioned here.
replaceService('projectMemberStoreLoader', { loadForProject: () => Promise.resolve([]) })

const card = { id: 7, project_id: 1, title: 'Lamp' }
const ago = (seconds: number) => Math.floor(Date.now() / 1000) - seconds
/**
 * A function, so that the date is the time of each call and not that of loading the module.
 */
const common = () => ({ date: ago(0), project_id: 1, card_id: 7 })
const comment = (id: number, more: Partial<CardComment> = {}): CardComment => ({
  ...common(),
  id,
  stream_type: 'comment',
  user: me,
  message: `Text ${id}`,
  is_pinned: false,
  show_in_request: false,
  ...more,
})
const activity = (id: number, more: Partial<Activity> = {}): Activity => ({
  ...common(),
  id,
  stream_type: 'activity',
  actor: other,
  verb: 'UPDATE',
  message: '{actor} added {object} to {target}',
  target: { type: 'Card', id: 7, value: 'Lamp' },
  ...more,
})

const root = document.body.appendChild(document.createElement('div'))
/**
 * Does nothing until the first show(), so that afterEach can call it regardless.
 */
let unmount = () => {}
afterEach(() => {
  unmount()
  root.style.cssText = ''
})

/**
 * Mounts on the shared root, so whoever shows twice in one test must call unmount() first. The
 * given props come last and may replace the card.
 */
function show(items: StreamItem[], props: object = {}, component: Component = ActivityList) {
  const store = services.activityStore.newInstance()
  store.upsertMany(items)
  const given = component === ActivityList ? { store } : { activities: store }
  const app = createApp(() => h(component, { card, ...given, ...props }))
  app.mount(root)
  unmount = () => app.unmount()
  return store
}
/**
 * Takes the text as it is laid out and folds each run of white space into one space, so that line
 * breaks between elements don't matter.
 */
const texts = (selector: string) =>
  [...root.querySelectorAll<HTMLElement>(selector)].map(({ innerText }) =>
    innerText.replace(/\s+/g, ' ').trim(),
  )
const button = (name: string | RegExp) => page.getByRole('button', { name })

it('makes sentences in which names are text, and only safe addresses are links', () => {
  // Markup and a placeholder in one name: neither may the browser parse the first, nor the
  // sentence fill in the second.
  const title = '<img src=x> {target}'
  const link = (url: string) => ({ type: 'link', value: { url, msg: url } })
  const objects = [
    { type: 'Card', id: 8, value: title },
    link('javascript:alert(1)'),
    link('https://example.com/'),
  ]
  const items = [...objects, { type: 'User', id: me.id, value: me }].map((object, id) =>
    activity(id + 1, { object }),
  )
  // The four differ in their object alone and would otherwise share one line.
  show(items, { aggregate: false })
  expect(texts('.entry-header').map((line) => line.replace(' a few seconds ago', ''))).toEqual(
    [title, 'javascript:alert(1)', 'https://example.com/', 'you'].map(
      (object) => `Bruno Costa added ${object} to this card`,
    ),
  )
  expect(texts('a')).toEqual([title, 'https://example.com/'])
})

it('opens a card that it names, here or in another tab, and for strangers only what they were given', async () => {
  const { cardModal, cardStore } = services
  const items = [8, 9].map((id) => activity(id, { object: { type: 'Card', id, value: `Card ${id}` } }))
  show(items, { aggregate: false })
  const link = page.getByRole('link', { name: 'Card 8' })
  await expect.element(link).toHaveAttribute('href', '/inbox#8')
  await link.click()
  // splice(0) also empties the list, so that the next check sees just the second click.
  expect(opened.splice(0)).toEqual(['Loaded 8'])
  // Keeps the browser from really opening a tab. That nothing is added to the list shows that the
  // app left this click to the browser.
  root.addEventListener('click', (event) => event.preventDefault(), { once: true })
  await link.click({ modifiers: ['ControlOrMeta'] })
  expect(opened).toEqual([])

  unmount()
  cardModal.isShared = true
  onTestFinished(() => void (cardModal.isShared = false))
  // Card 8 is now in the store and card 9 is not, so one name becomes a button and the other stays
  // plain text.
  cardStore.upsert(makeCard(8))
  show(items, { aggregate: false })
  expect(texts('a')).toEqual([])
  expect(texts('.entry-header button')).toEqual(['Card 8'])
  await button('Card 8').click()
  expect(opened).toEqual(['Loaded 8'])
})

it('names states in the language of the reader, but for those that people have named', async () => {
  await translation.loadAndSet('de')
  onTestFinished(() => translation.set('en'))
  // "In Progress" is the label of a known state and comes out as "In Arbeit"; the other two names
  // stay as they were written.
  services.cardStateStore.upsert({ id: 'in_progress', label: 'In Progress' })
  const message = '{actor} changed the state of {object} from {origin} to {target}'
  show([activity(1, { message, object: 'Waiting', origin: 'In Progress', target: 'In the shops' })])
  expect(texts('.entry-header')[0]).toContain('Status für Waiting von In Arbeit auf In the shops geändert')
})

it('names five objects of a run, and counts the others', () => {
  show(
    [1, 2, 3, 4, 5, 6, 7, 8].map((id) => activity(id, { object: { type: 'CardLog', id, value: `L${id}` } })),
  )
  expect(texts('.entry-header')[0]).toMatch(
    /^Bruno Costa added L1 , L2 , L3 , L4 , L5 and 3 more to this card/,
  )
})

it('shows the newest five, then those before them in their place above, and draws only what is near', async () => {
  // Without a fixed height nothing would scroll, and every entry would count as near.
  root.style.cssText = 'height: 200px; overflow-y: auto'
  show(Array.from({ length: 300 }, (_, index) => comment(index + 1)))
  expect(texts('.entry-body')).toEqual([296, 297, 298, 299, 300].map((id) => `Text ${id}`))
  // Looks the entry up anew at each call, since its element may have been replaced in the
  // meantime.
  const top = () => page.getByText('Text 298').element().getBoundingClientRect().top
  const before = top()
  await button('Show all (295 more)').click()
  await expect.poll(() => texts('.entry-body')).toContain('Text 281')
  // 295 entries come in above, yet what the reader was looking at may move by less than 10 pixels.
  expect(Math.abs(top() - before)).toBeLessThan(10)
  expect(texts('.entry-body')).not.toContain('Text 1')
  root.scrollTop = 0
  await expect.poll(() => texts('.entry-body')).toContain('Text 1')
})

it('parts days under their dates, and tells the time of day', () => {
  // The stream counts in seconds, JavaScript in milliseconds.
  const at = (day: number) => new Date(2024, 2, day, 9, 5).getTime() / 1000
  const items = [7, 8].map((day) => activity(day, { date: at(day), object: 'Cost' }))
  show(items, { groupedByDate: true, hoursOnly: true, reversed: true })
  expect(texts('h3, time')).toEqual(['March 8, 2024', '9:05 AM', 'March 7, 2024', '9:05 AM'])
})

it('lets people change their own comments, for two hours', async () => {
  // Two hours are 7200 seconds: the first comment is just past the limit, the second has 100
  // seconds left. The third is another person's and the fourth still waits to be sent, so neither
  // offers a button.
  const comments = [
    comment(1, { date: ago(7200) }),
    comment(2, { date: ago(7100) }),
    comment(3, { user: other }),
  ]
  show([...comments, comment(4, { offline: true })], {
    actions: ['comments:edit_temporarily', 'comments:delete_mine', 'logs:delete'],
  })
  const offered = [...root.querySelectorAll('article')].map((entry) =>
    [...entry.querySelectorAll('button')].map(({ title }) => title),
  )
  expect(offered).toEqual([["Can't be edited (>2h)", 'Delete'], ['Can be edited for 2h', 'Delete'], [], []])
  // force clicks even if the button isn't ready for it; still no editor may open.
  await button("Can't be edited (>2h)").click({ force: true })
  expect(root.querySelector('.editing')).toBeNull()
})

it('keeps a rewritten text through newer comments, a click elsewhere and a refusal', async () => {
  // Refuses at once by calling its last argument. Further down the mock is changed to accept.
  const editComment = vi.fn<Services['cardActions']['editComment']>((_card, _old, _text, _done, failed) =>
    failed!(),
  )
  replaceService('cardActions', { editComment, readComment: (held) => Promise.resolve(held) })
  // With a limit of 1 the newer comment would push this one out of the list, if it weren't being
  // rewritten.
  const store = show([comment(1)], { limit: 1, actions: ['comments:edit'] })
  await button('Edit').click()
  await expect.element(page.getByRole('textbox')).toHaveFocus()
  await userEvent.keyboard('{End}!')
  store.insert(comment(2))
  await page.getByText('Text 2').click()
  await button(/^Comment$/).click()
  await expect.poll(() => editComment.mock.lastCall?.[2]).toBe('Text 1!')

  editComment.mockImplementation((_card, _old, _text, done) => done!())
  // Nothing is typed before this second attempt: the text must have survived the refusal. Once it
  // is accepted, the first comment gives way to the newer one.
  await button(/^Comment$/).click()
  await expect.poll(() => texts('.card-comment .entry-body')).toEqual(['Text 2'])
})

it('brings a rewritten text back after its editor was taken away, as a new one if the comment has gone, too', async () => {
  async function openEditor() {
    unmount()
    const store = show([comment(1)], { actions: ['comments:edit'] })
    await button('Edit').click()
    await expect.element(page.getByRole('textbox')).toHaveFocus()
    return store
  }
  await openEditor()
  await userEvent.keyboard('{End}?')
  // Polled, as the draft may be written a little after the last key.
  await expect.poll(() => readDraft('comment-1')).toBe('Text 1?')
  await openEditor()
  expect(texts('[role=textbox]')).toEqual(['Text 1?'])
  await button('Cancel').click()
  await expect.element(button('Edit')).toHaveFocus()
  replaceService('swalService', { info: () => Promise.resolve({}) } as never)
  const store = await openEditor()
  // Cancel has dropped the draft, so the editor starts from the comment's own text again.
  expect(texts('[role=textbox]')).toEqual(['Text 1'])

  vi.spyOn(services.cardStore, 'exists').mockReturnValueOnce(true)
  await userEvent.keyboard('{End}!')
  // With the comment gone, its text has to move from "comment-1" to the draft for a new comment on
  // card 7.
  store.removeAll({ id: 1 })
  await expect.poll(() => readDraft('7-comment')).toBe('Text 1!')
})

it('drops what a fetched stream lacks, but not what has come since it was asked for', async () => {
  const answers = [
    [comment(1), comment(5)],
    [comment(1), comment(4)],
  ]
  // Calls back at once with the next answer in line, so the order of the questions decides who
  // gets which.
  const get = (done: (data: unknown, response: object) => void) => done(null, { data: answers.shift() })
  replaceService('card_streamService', { list_stream: { prepare: () => ({ get }) } } as never)
  const store = show([comment(1), comment(2), comment(3, { offline: true })])
  const loader = services.activityStoreLoader.newInstance(store)
  const held = () =>
    store
      .query()
      .toArray()
      .map(({ id }) => Number(id))
      .sort()
  const first = loader.loadAllForCard(card).then(held)
  // Comes after the first question, so that the first answer, which lacks it, must not remove it.
  store.insert(comment(4))
  // Otherwise the second question might share the answer to the first.
  outdateRequests()
  const second = loader.loadAllForCard(card).then(held)
  // The first answer removes 2 and brings 5; the second lacks 5 and takes it away again, since an
  // earlier answer had listed it. 3 stays through both because it is offline.
  expect([await first, await second]).toEqual([
    [1, 3, 4, 5],
    [1, 3, 4],
  ])
})

it('offers no comment that is under way as a draft, unless it comes back', async () => {
  let refuse: OnRefusedComment = () => {}
  // Neither accepts nor refuses, but keeps the callback, so that the test can refuse after the
  // composer is gone.
  const save = (_text: string, _done: () => void, failed: OnRefusedComment) => void (refuse = failed)
  const letGo = vi.fn()
  const write = async (text: string) => {
    show([], { data: { project_id: 1 }, name: 'draft', save }, CommentComposer)
    await expect.element(page.getByRole('textbox')).toHaveFocus()
    await userEvent.keyboard(text)
  }
  await write('One')
  await button(/^Comment$/).click()
  await page.elementLocator(document.body).click({ position: { x: 1, y: 1 } })
  unmount()
  // "One" is on its way, and offering it as a draft could get it sent twice.
  expect(readDraft('draft')).toBe('')

  await write('Two')
  unmount()
  refuse(undefined, letGo)
  // The refused text goes before what was written since, with a blank line between, and letGo is
  // called once it is back.
  expect([readDraft('draft'), letGo.mock.calls.length]).toEqual(['One\n\nTwo', 1])

  keepDraft('draft', null)
  // The same refusal with an empty draft: "One" comes back alone.
  refuse(undefined, letGo)
  expect([readDraft('draft'), letGo.mock.calls.length]).toEqual(['One', 2])
})

it('keeps the next comment when it has the words of the one that is under way', async () => {
  let arrive = () => {}
  const save = (_text: string, done: () => void) => void (arrive = done)
  show([], { data: { project_id: 1 }, name: 'draft', save }, CommentComposer)
  await expect.element(page.getByRole('textbox')).toHaveFocus()
  await userEvent.keyboard('Done')
  await button(/^Comment$/).click()
  await userEvent.keyboard('Done')
  await expect.poll(() => readDraft('draft')).toBe('Done')
  // The arrival may clear the sent text, but not the equal one typed after it, so comparing words
  // is not enough to tell them apart.
  arrive()
  // Waits until the composer has dealt with the arrival; the draft would prove nothing before
  // that.
  await expect.element(button(/^Comment$/)).toBeEnabled()
  expect(readDraft('draft')).toBe('Done')
})

it('reports what is unread in an inbox box, and shows an answer at once', async () => {
  const postComment = (
    _card: unknown,
    message: string,
    _shown: boolean,
    done: (posted: CardComment) => void,
  ) => done(comment(9, { message }))
  replaceService('cardActions', { postComment } as Partial<Services['cardActions']>)
  const onMarkAsRead = vi.fn<(read: StreamItem[]) => void>()
  const boxed = { ...card, ref: 3, project_slug: 'spring', project_title: 'Spring' }
  const items = [1, 2, 5].map((id) => activity(id, { verb: `V${id}` }))
  show(items, { card: boxed, unreadIds: [2, 5], onMarkAsRead }, CardStreamBox)
  await button(/^Unread activities/).click()
  // The handler receives the items themselves, without 1, which was read already.
  expect(onMarkAsRead.mock.lastCall![0].map(({ id }) => id)).toEqual([2, 5])

  await button('Click to comment').click()
  await expect.element(page.getByRole('textbox')).toHaveFocus()
  await userEvent.keyboard('Agreed')
  await button(/^Comment$/).click()
  await expect.poll(() => texts('.is-comment')).toEqual(['Amal Haddad a few seconds ago Agreed'])
  await expect.element(button('Click to comment')).toHaveFocus()
  const shortcut = vi.fn()
  onTestFinished(services.hotkeys.bind(rootScreen, [{ combo: '(', callback: shortcut }]))
  // The focus is on the button, not in a text box: typing has to open the editor and keep its
  // first character, which the shortcut on the same key must not take.
  await userEvent.keyboard('(And')
  await expect.element(page.getByRole('textbox')).toHaveTextContent('(And')
  expect(shortcut).not.toHaveBeenCalled()
  unmount()
  expect(readDraft('answer-7')).toBe('(And')
})
