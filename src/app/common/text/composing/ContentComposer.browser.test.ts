/*
 * Mounts the composer in a real browser and drives it by keys, clicks and events, to pin down what
 * becomes of a text when it is saved, refused, cancelled or left. The mounted app is shared:
 * `compose` replaces it, so opening a second composer also ends the first. All of them use the
 * draft named `draft`, through which a text passes from one composer to the next. Other tabs are
 * played by writing that draft directly and dispatching storage events by hand.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { computed, createApp, h, nextTick, ref, toValue, type App } from 'vue'
import '@/app/common'
import '@/app/common/withCards'
import { replaceService } from '@/app/registry'
import { ContentComposer, keepDraft, readDraft, type ContentComposerChanges } from '..'
import { clearLocal, readLocal } from '../../browser/localValue'
import { Hotkeys } from '../../hotkeys/hotkeys'
import { pickedFor } from '../../rich-text/pictures/pickedPictures'
import type { ContentComposerProps } from './useContentComposer'
import '@/styles/tokens.css'

const field = page.getByRole('textbox', { name: 'Text' })
const button = (name: string) => page.getByRole('button', { name, exact: true })
const send = '{Control>}{Enter}{/Control}'
/**
 * A textarea answers with its value, even an empty one. The rich text field has no value, so its
 * text content counts.
 */
const shown = () => (field.element() as HTMLTextAreaElement).value ?? field.element().textContent
let app: App | undefined

/**
 * Props given as a function are read again on each render, so a ref inside them can change the
 * content of an open composer. The draft delay of a minute keeps timed writing out of the tests:
 * drafts appear only through events that a test causes itself.
 */
async function compose(
  props: ContentComposerProps | (() => ContentComposerProps) = {},
  changes: ContentComposerChanges = {},
) {
  app?.unmount()
  document.body.innerHTML = '<label><input type="checkbox">Elsewhere</label><main></main>'
  app = createApp(() =>
    h(ContentComposer, { ...toValue(props), options: { uuid: 'draft', draftDelay: 60_000, ...changes } }),
  )
  app.mount('main')
  // Keys typed before the field has the focus would go elsewhere.
  await expect.element(field).toHaveFocus()
}

// Until its code is there, another editor takes its place, and the focus with it.
beforeAll(async () => {
  await import('../../rich-text/RichTextEditor.vue')
})
beforeEach(() => {
  replaceService('hotkeys', new Hotkeys())
  clearLocal()
})
afterEach(() => {
  app?.unmount()
  app = undefined
})

test.each(['markdown', 'richText'] as const)(
  '%s: a text outlives a failed save, and is sent once',
  async (defaultActiveEditor) => {
    // Keeps both ends of each save's promise, so the test decides when a save ends and how.
    const saves: { resolve: (value?: unknown) => void; reject: (reason: Error) => void }[] = []
    const onSubmit = vi.fn(() => new Promise((resolve, reject) => saves.push({ resolve, reject })))
    const onClear = vi.fn()
    const buttons = [{ label: 'Comment', whenTextChange: { disabled: true } }]
    await compose({ onSubmit, onClear }, { defaultActiveEditor, buttons })
    await expect.element(button('Comment')).toBeDisabled()

    // The second shortcut arrives while the first save is still pending, and must not submit
    // again.
    await userEvent.keyboard(`Hello${send}${send}`)
    expect(onSubmit.mock.calls).toEqual([['Hello']])
    saves[0].reject(new Error('Offline'))
    await expect.element(button('Comment')).toBeEnabled()
    // The failure alone has put the text into the draft; no `pagehide` was needed.
    expect([shown(), readDraft('draft'), onClear.mock.calls]).toEqual(['Hello', 'Hello', []])

    await userEvent.keyboard('!{Tab}')
    await expect.element(button('Comment')).toHaveFocus()
    await userEvent.keyboard('{Enter}')
    // There is a second entry only if Enter on the button has submitted again, now with `Hello!`.
    saves[1].resolve()
    await expect.poll(shown).toBe('')
    // Leaving the page after a successful save must not write the sent text back as a draft.
    dispatchEvent(new Event('pagehide'))
    expect([readDraft('draft'), onClear.mock.calls]).toEqual(['', [['']]])
  },
)

// Each row gives the content, then what is left after success and after refusal. Without content,
// `One` is sent and `two` starts a new text; a refusal puts `One` back in front, with a blank line
// between. With content, even an empty one, both belong to the same text, so `Onetwo` stays either
// way.
test.each([
  ['the next new text, behind one that is refused', undefined, 'two', 'One\n\ntwo'],
  ['the same stored text', '', 'Onetwo', 'Onetwo'],
])('what is typed while the server is asked belongs to %s', async (_, content, next, refused) => {
  for (const [isSaved, left] of [
    [true, next],
    [false, refused],
  ] as const) {
    // Set only when `onSubmit` runs; calling it then ends the save as this round wants.
    let answer = () => {}
    const onSubmit = () =>
      new Promise<void>(
        (resolve, reject) => (answer = isSaved ? resolve : () => reject(new Error('Refused'))),
      )
    const [onCancel, onSaved] = [vi.fn(), vi.fn()]
    await compose({ content, onCancel, onSaved, onSubmit }, { defaultActiveEditor: 'markdown' })
    await userEvent.keyboard(`One${send}two`)
    // A press outside normally cancels. While the save is pending it must not, which the empty
    // `onCancel` calls confirm below.
    await page.getByText('Elsewhere').click()
    answer()
    await expect.element(button('Save')).toBeEnabled()
    dispatchEvent(new Event('pagehide'))
    expect([shown(), readDraft('draft')]).toEqual([left, left])
    expect([onCancel.mock.calls, onSaved.mock.calls]).toEqual([[], []])
    // Drops the draft, which the next round would otherwise open with.
    await button('Cancel').click()
  }
})

test('a draft is written when the page or the composer goes, and dropped by Cancel', async () => {
  // A computed value is cached, so the changes below show only if `readDraft` reads something
  // reactive.
  const draft = computed(() => readDraft('draft'))
  const onCancel = vi.fn()
  await compose({ content: 'Plan' })
  await userEvent.keyboard(' A')
  expect(draft.value).toBe('')
  dispatchEvent(new Event('pagehide'))
  expect(draft.value).toBe('Plan A')
  await userEvent.keyboard('B')
  // Opening the second composer unmounts the first, which writes `Plan AB`. The second then
  // prefers that draft to its content.
  await compose({ content: 'Plan', onCancel })
  expect(shown()).toBe('Plan AB')
  await button('Cancel').click()
  // Cancel goes back to the stored text and hands that to the host, not the dropped one.
  expect([shown(), draft.value, onCancel.mock.calls]).toEqual(['Plan', '', [['Plan']]])
})

test('the draft of another tab is neither overwritten nor dropped with the own one', async () => {
  await compose()
  await userEvent.keyboard('Mine')
  // Written past the open composer, which has not saved its own text yet. It has to join the two,
  // theirs first.
  keepDraft('draft', 'Theirs')
  dispatchEvent(new Event('pagehide'))
  expect(readDraft('draft')).toBe('Theirs\n\nMine')
  await userEvent.keyboard(`!${send}`)
  // Sending takes only the own part out of the joined draft.
  await expect.poll(() => readDraft('draft')).toBe('Theirs')
})

// Shift alone types nothing, so the text still equals the draft that was sent and goes with it.
// One more character makes it a text of its own.
test.each([
  ['goes with it', '{Shift}', ''],
  ['stays when it was gone on with', '!', 'Mine!'],
])('a draft that another tab has sent %s', async (_how, typedSince, left) => {
  keepDraft('draft', 'Mine')
  await compose()
  await userEvent.keyboard(typedSince)
  keepDraft('draft', null)
  // Browsers send storage events only to other documents, so the test dispatches one. The values
  // are JSON, hence the inner quotes, and a missing `newValue` means that the entry was removed.
  dispatchEvent(new StorageEvent('storage', { key: 'draft', oldValue: '"Mine"' }))
  await expect.poll(shown).toBe(left)
})

test('a draft that another tab goes on with is followed, and stays when the editor closes here', async () => {
  for (const content of [undefined, 'Plan']) {
    await compose({ content })
    keepDraft('draft', 'Theirs')
    // The composer before it was never typed in, so its end must leave the foreign draft alone for
    // this one to open with.
    await compose({ content })
    keepDraft('draft', 'Theirs, longer')
    dispatchEvent(
      new StorageEvent('storage', { key: 'draft', oldValue: '"Theirs"', newValue: '"Theirs, longer"' }),
    )
    await expect.poll(shown).toBe('Theirs, longer')
    await page.getByText('Elsewhere').click()
    expect(readDraft('draft')).toBe('Theirs, longer')
    // It was sent there, and refused before this tab heard of either.
    dispatchEvent(new StorageEvent('storage', { key: 'draft', oldValue: '"Theirs, longer"' }))
    expect(readDraft('draft')).toBe('Theirs, longer')
    keepDraft('draft', null)
  }
})

test('what another tab writes from the same stored text takes no word away', async () => {
  await compose({ content: 'Plan' })
  await userEvent.keyboard('{Control>}{End}{/Control} ours')
  // The old value equals the text shown here, as it does when a draft is followed. But this text
  // was typed here, and following would lose `ours`.
  dispatchEvent(
    new StorageEvent('storage', { key: 'draft', oldValue: '"Plan ours"', newValue: '"Plan theirs"' }),
  )
  // Without waiting for Vue to update, the check would pass before a wrong change could show.
  await nextTick()
  expect(shown()).toBe('Plan ours')
})

test('only a click that begins outside cancels, and it reaches its target', async () => {
  const onCancel = vi.fn()
  await compose({ onCancel }, { defaultActiveEditor: 'markdown' })
  await userEvent.keyboard('Half')
  const box = document.querySelector('input')!
  // Answers false if a listener has prevented the event's default action.
  const fire = (target: EventTarget, type: string) =>
    target.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, detail: 1 }))

  // Dragging a selection out of the field ends in a click outside. It is swallowed, so it neither
  // cancels nor ticks the box.
  fire(field.element(), 'mousedown')
  expect(fire(box, 'click'), 'selecting text').toBe(false)
  fire(box, 'mousedown')
  fire(document, 'scroll')
  expect(fire(box, 'click'), 'scrolling').toBe(false)
  // No press precedes this click, and it goes through to the box.
  box.click()
  expect(box.checked).toBe(true)

  await page.getByText('Elsewhere').click()
  await expect.poll(() => onCancel.mock.calls).toEqual([['Half']])
  // The label's click has unticked the box again, so the closing click did reach its target. The
  // single call of `onCancel` shows that no click before it cancelled, and the draft outlives this
  // way of closing.
  expect([box.checked, readDraft('draft')]).toEqual([false, 'Half'])
})

test('an untouched text follows what is stored; a changed one asks before it takes the place of another', async () => {
  const stored = ref('Plan')
  const onSubmit = vi.fn()
  const onCancel = vi.fn()
  const changes = { defaultActiveEditor: 'markdown', on: { blur: null } } as const
  const refresh = vi.fn(() => Promise.resolve())
  // The function makes the composer read `stored` on each render, so a new value reaches it while
  // it is open.
  const open = () => compose(() => ({ content: stored.value, refresh, onSubmit, onCancel }), changes)
  const question = page.getByRole('dialog', { name: 'Somebody has changed this text meanwhile' })

  await open()
  stored.value = 'Plan B'
  await expect.element(field).toHaveValue('Plan B')

  // Its draft is taken up again after the other one has saved.
  await userEvent.keyboard('!')
  dispatchEvent(new Event('pagehide'))
  stored.value = 'Theirs'
  await open()
  // The draft `Plan B!` was based on `Plan B`, but `Theirs` is stored by now, so sending has to
  // show both and ask.
  await userEvent.keyboard(send)
  await expect.element(question).toHaveTextContent(/Plan B!.*Theirs/)
  await userEvent.keyboard('{Escape}')
  await expect.element(question).not.toBeInTheDocument()
  await expect.element(field).toHaveFocus()
  await userEvent.keyboard(send)
  await question.getByRole('button', { name: 'Keep theirs' }).click()
  // Keeping theirs submits nothing and closes, yet the own text remains as a draft.
  expect([onSubmit.mock.calls, onCancel.mock.calls, readDraft('draft')]).toEqual([
    [],
    [['Plan B!']],
    'Plan B!',
  ])

  await open()
  await expect.element(question).not.toBeInTheDocument()
  await userEvent.keyboard(send)
  await question.getByRole('button', { name: 'Keep editing' }).click()
  await expect.element(field).toHaveFocus()
  // Having seen `Theirs`, the user is not asked about it again: this send goes straight through.
  await userEvent.keyboard(` and Theirs${send}`)
  await expect.poll(() => onSubmit.mock.calls).toEqual([['Plan B! and Theirs']])

  // Now the stored text changes only when the composer asks for it on sending, so it has to
  // compare after `refresh`, not before.
  refresh.mockImplementation(() => Promise.resolve(void (stored.value = 'Unheard')))
  await userEvent.keyboard(`?${send}`)
  await expect.element(question).toHaveTextContent('Unheard')
})

test('a text asks before it goes without a picture that is on its way', async () => {
  const onSubmit = vi.fn()
  const data = { card_id: 7 }
  await compose({ onSubmit }, { data, defaultActiveEditor: 'markdown' })
  // Marks a picture as still being sent, under the same data that the composer was given.
  pickedFor(data).set(new File([], 'lamp.png'), 'sending')
  const question = page.getByRole('alertdialog', { name: 'Save without the file?' })

  await userEvent.keyboard(`Look${send}`)
  await expect.element(question).toBeVisible()
  await question.getByRole('button', { name: 'Cancel' }).click()
  await expect.element(question).not.toBeInTheDocument()
  await userEvent.keyboard(`!${send}`)
  await question.getByRole('button', { name: 'Save' }).click()
  // One call with the later text shows that the cancelled question saved nothing.
  await expect.poll(() => onSubmit.mock.calls).toEqual([['Look!']])
})

test('the choice of an editor is remembered, unless the host has made it', async () => {
  await compose({ content: '**Plan**' })
  // Rich text shows the word without its asterisks; Markdown shows them, which tells the two
  // editors apart.
  expect(shown()).toBe('Plan')
  await button('Markdown').click()
  await expect.element(field).toHaveValue('**Plan**')
  await compose({ content: '**Plan**' })
  await expect.element(field).toHaveValue('**Plan**')
  await compose({}, { defaultActiveEditor: 'markdown' })
  await button('Rich text').click()
  // `markdown` is left from the choice above. The switch to rich text was made where the host had
  // set the editor, so it is not remembered.
  expect(readLocal('activeEditor', '')).toBe('markdown')
})
