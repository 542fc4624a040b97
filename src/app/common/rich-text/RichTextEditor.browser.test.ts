/*
 * Mounts the editor in a browser page, drives it with keys, clicks and paste events, and compares
 * the Markdown that it hands to its owner. The services it needs are replaced once, before the
 * first test. A test then calls `open`, acts on the focused editor and reads `text`, which is both
 * what the editor is given and what it writes to. `app` holds the mounted editor, so that it can
 * be unmounted after the test or in the middle of one.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createApp, h, ref, type App } from 'vue'
import '@/app/common'
import '@/app/common/withCards'
import { closeNewest } from '@/app/common/layers/closing'
import { replaceService, services } from '@/app/registry'
import { Screen } from '@/app/screen'
import { ApiFailure, type OnFailure } from '@/services/apiTypes'
import type { ProjectMember } from '@/services/records'
import { touch } from '@/app/live'
import type { EditorData } from '.'
import { SelectField } from './prompts/Field'
import { MenuForm } from './prompts/openPrompt'
import RichTextEditor from './RichTextEditor.vue'
import { MenuDropItem } from './toolbar/MenuDropItem'
import '@/styles/tokens.css'
import '@/styles/base.css'

/**
 * A locator is resolved on each use, so this one finds whichever editor is mounted at the time.
 */
const editor = page.getByRole('textbox', { name: 'Text' })
/**
 * Without `exact`, 'Add' would match 'Add or remove link' as well.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true })
const offered = () =>
  [...document.querySelectorAll('[role=option] small')].map(({ textContent }) => textContent)
const text = ref('')
let app: App | undefined

/**
 * The length of the name serves as the id, which is enough to tell the two roles apart: 8 for
 * Designer, 13 for Head of Sales.
 */
const member = (username: string, role: string) =>
  ({ user: { username, display_name: username }, role: { id: role.length, name: role } }) as ProjectMember
/**
 * Empty until `loadForProject` has run; the members then stay for the tests that follow.
 */
let members: ProjectMember[] = []

beforeAll(async () => {
  await page.viewport(900, 700)
  replaceService('baseUrl', { absolute: (url) => location.origin + url })
  // Calls back at once, as there is no connection to wait for, and returns a function that has
  // nothing to stop.
  const once = (_screen: Screen, callback: () => void) => (callback(), () => {})
  replaceService('connectivity', { offline: false, once })
  replaceService('projectMemberStore', {
    query: () => ({ toArray: () => members }),
    loader: () => ({
      async loadForProject() {
        // The last member has neither user nor role: it must not break the list, and adds nothing
        // to what is offered.
        members = await Promise.resolve([
          member('ben', 'Head of Sales'),
          member('ada', 'Designer'),
          { id: 1 },
        ])
        // `members` is a plain variable, so those who read it have to be told that it has changed.
        touch(services.projectMemberStore)
      },
    }),
  } as never)
})
afterEach(() => {
  app?.unmount()
  app = undefined
})

async function open(start = '', data: EditorData = {}) {
  text.value = start
  const props = {
    type: 'comment',
    label: 'Text',
    editorData: { project_id: 1, ...data },
    focusOnLoad: true,
  } as const
  // `text` is read inside the render function, so that the editor is given each new value. Read
  // among the props above, it would stay what it was at the start.
  app = createApp(() =>
    h(RichTextEditor, { ...props, text: text.value, onChange: (edited: string) => (text.value = edited) }),
  )
  app.mount(document.body.appendChild(document.createElement('main')))
  // Keys go to the element that has the focus, so a test must not type before this.
  await expect.element(editor).toHaveFocus()
}

/**
 * An event made by hand lets a test choose the exact formats and files, without the clipboard of
 * the system.
 */
function paste(fill: (data: DataTransfer) => void): void {
  const clipboardData = new DataTransfer()
  fill(clipboardData)
  editor
    .element()
    .dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
}

test('Markdown shortcuts, the toolbar and undo write the text', async () => {
  await open()
  await userEvent.keyboard('Plan')
  await button('Normal').click()
  await button('Header 2').click()
  // '3. ' starts a list at 3, so the item after it is written as 4.
  await userEvent.keyboard('{Enter}3. one{Enter}')
  await button('Bold').click()
  // The first Enter makes a new item, the second leaves the list from that empty item. After
  // Shift+Enter the dash stands inside a paragraph, where no shortcut applies; it is written with
  // a backslash, or it would be read as a list later.
  await userEvent.keyboard('two{Enter}{Enter}> so{Shift>}{Enter}{/Shift}- on')
  expect(text.value).toBe('## Plan\n\n3. one\n\n4. **two**\n\n> so\n> \\- on')
  // Enough presses to take back every step, those made with the toolbar included.
  await userEvent.keyboard('{Control>}{z>20/}{/Control}')
  expect(text.value).toBe('')
})

test('Tab moves an item of a list to another depth, and leaves the text where there is none', async () => {
  await open()
  await userEvent.keyboard('- one{Enter}{Tab}two{Enter}{Shift>}{Tab}{/Shift}three{Enter}{Tab}four')
  expect(text.value).toBe('* one\n\n  * two\n\n* three\n\n  * four')
  await expect.element(editor).toHaveFocus()
  // 'four' is the first item of its list, with none before it to go under, so Tab is left to the
  // browser and moves the focus.
  await userEvent.keyboard('{Tab}')
  await expect.element(editor).not.toHaveFocus()
})

test('a text stays as it is until it is changed, keeps its lines then, and follows its owner', async () => {
  const table = '~~old~~\n\n|a|b|\n|-|-|\n|c|d|'
  await open(table)
  await userEvent.keyboard('{ArrowLeft}')
  // Two edits that cancel each other out still make the editor write the whole text anew. The
  // pattern below only holds the table to its lines, not what comes before it.
  await userEvent.keyboard('x{Backspace}')
  await expect.poll(() => text.value).toMatch(/\|a\|b\|\n\|-\|-\|\n\|c\|d\|$/)
  text.value = table
  await expect.element(editor).toHaveTextContent('~~old~~')
  await editor.click()
  // With nothing selected, Bold only applies to what is typed next. The document is the same, so
  // the owner's text must not be written again.
  await button('Bold').click()
  expect(text.value).toBe(table)
})

// On its own, '#' is an empty heading in Markdown, and '-' or '1.' an empty list. Read that way,
// '#' and '2' could not become '#2'. The sign has to stay text in a paragraph, and what follows it
// has no space that would set off a shortcut.
test.each([
  ['#', '2'],
  ['-', '5 degrees'],
  ['1.', '5 litres'],
])('a text that began with "%s" before the editor came goes on with "%s"', async (start, rest) => {
  await open(start)
  await userEvent.keyboard(rest)
  expect(editor.element().innerHTML).toBe(`<p>${start}${rest}</p>`)
})

test('an at sign offers members and roles', async () => {
  await open()
  await userEvent.keyboard('@')
  await expect.poll(offered).toEqual(['@all', '@ada', '@ben', '@@designer', '@@headof sales'])
  await userEvent.keyboard('ad{Backspace}')
  await expect.poll(offered).toEqual(['@all', '@ada'])
  await userEvent.keyboard('{ArrowUp}{Enter}mail@')
  expect(offered()).toEqual([])
  await userEvent.keyboard(' @@')
  await page.getByText('All Designer members').click()
  // A space after the letter does not end the search.
  await userEvent.keyboard('@b ')
  await expect.poll(offered).toEqual(['@ben'])
  closeNewest()
  await expect.poll(offered).toEqual([])
  // Escape closes the offers, so that Enter starts a paragraph instead of taking an entry.
  await userEvent.keyboard('x @a{Escape}{Enter}end')
  expect(text.value).toBe('@ada mail@ @@designer @b x @a\n\nend')
  expect(document.querySelectorAll('.mention-node')).toHaveLength(2)
})

test('a link is asked for, and removed without asking', async () => {
  await open('here')
  const link = button('Add or remove link')
  await expect.element(link).toBeDisabled()
  // The button needs a selection that can become the link; this selects 'here'.
  await userEvent.keyboard('{Shift>}{Home}{/Shift}')
  await link.click()
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('alert')).toHaveTextContent('Required field')
  await userEvent.keyboard('e.org{Tab}The site{Enter}')
  expect(text.value).toBe('[here](http://e.org "The site")')
  await expect.element(editor).toHaveFocus()
  // 'here' is still selected and now is a link, so the same button takes the link away.
  await link.click()
  expect(text.value).toBe('here')
})

test.each([
  [
    `<style>p{}</style><script>alert(1)</script><p onclick="x()" style="color:red"><b>Bold</b> <u>plain</u>
     <a href=" JavaScript:x()">bad</a> <a href="https://e.org" onmouseover="x()">good</a><iframe src="x"></iframe>
     <img src="data:text/html,x" onerror="x()"><img src="/a.png" alt="A" onerror="x()"></p>
     <table><tr><td>one</td><td>two</td></tr></table><ol start="x"><li>item</li></ol>`,
    '**Bold** plain bad [good](https://e.org) ![A](/a.png)\n\none\n\ntwo\n\n1. item',
  ],
  [
    `<h2 style="font-weight: 700"><span style="font-weight: 700">Head</span></h2><ul><li>a</li></ul>
     <span>b</span> <a href="https://e.org">c</a>`,
    '## Head\n\n* a\n\nb [c](https://e.org)',
  ],
  [
    `<table><tr><th colspan="2">Plan</th><th>Cost</th></tr><tr><td rowspan="2">a|b</td><td><p>c</p><p>d</p></td>
     <td><b>1</b></td></tr><tr><td>e</td><td></td></tr></table>`,
    '| Plan | | Cost |\n| - | - | - |\n| a\\\\|b | c d | **1** |\n| | e | |',
  ],
  [
    '<div style="white-space: pre"><div><span>if (a) {</span></div><br><div>&nbsp; <span>b()</span></div></div>',
    '```\nif (a) {\n\n  b()\n```',
  ],
  [
    `<ul><li><input type="checkbox" checked disabled> <del>a</del></li><li><input type="checkbox"> b</li></ul>
     <s><span style="text-decoration: line-through">c</span></s>`,
    '* [x] ~~a~~\n\n* [ ] b\n\n~~c~~',
  ],
  [
    `<ol><li><div class="markdown-text"><p>See <a href="http://localhost/" class="card-ref" rel="2">#2</a> and
     <em>@ada</em></p><pre><code>a\nb\n</code></pre></div></li></ol>`,
    'See #2 and @ada\n\n```\na\nb\n```',
  ],
  [
    `<p class=MsoListParagraph style='mso-list:l0 level1 lfo1'><![if !supportLists]><span style='font-family:Symbol'>
     <span style='mso-list:Ignore'>·<span>&nbsp; </span></span></span><![endif]>One<o:p></o:p></p>
     <p class=MsoListParagraph style='mso-list:l0 level2 lfo1'><span style='mso-list:Ignore'>o </span>Two</p>
     <p class=MsoListParagraph style='mso-list:l0 level1 lfo1'><span style='mso-list:Ignore'>· </span>Three</p>
     <p>and</p><p class=MsoListParagraph style='mso-list:l1 level1 lfo2'><span style='mso-list:Ignore'>4. </span>Four</p>`,
    '* One\n\n  * Two\n\n* Three\n\nand\n\n4. Four',
  ],
  ['<span mention-username="ada">x</span> <span mention-username="eve">Eve</span>', '@ada Eve'],
  [
    `<span data-pm-slice='0 0 ["heading",{"level":"ttp://www.w3.org/1999/xhtml script"}]'>text</span>`,
    'text',
  ],
])('pasted markup becomes what a text can hold: %#', async (html, expected) => {
  await open()
  paste((data) => data.setData('text/html', html))
  expect(text.value).toBe(expected)
  // Markdown would not show a handler or style that got into the page, so the editor's own markup
  // is checked, too.
  expect(editor.element().innerHTML).not.toMatch(/x\(\)|<(script|style|iframe|table)|color/)
})

// The first text has an indented line and a line that ends in a brace, so it becomes a code block
// of its own after 'See'. The other two join the paragraph at the cursor. The letter has an
// indented line as well, but its brackets follow a space, unlike those of a call, so it is not
// taken for code.
test.each([
  ['if (a) {\r\n  b()\r\n}\r\n', 'See\n\n```\nif (a) {\n  b()\n}\n```'],
  ['Ada\nMain street\n\nBerlin', 'SeeAda\nMain street\n\nBerlin'],
  ['Dear Ada,\n\n\tI paid (late).\n  - for (2)', 'SeeDear Ada,\n\nI paid (late).\n\\- for (2)'],
])('the pasted text %j keeps its lines, and a picture of it is left out', async (pasted, expected) => {
  await open('See')
  paste((data) => {
    data.setData('text/plain', pasted)
    data.items.add(new File(['x'], 'image.png', { type: 'image/png' }))
  })
  expect(text.value).toBe(expected)
  expect(document.querySelector('.drop')).toBeNull()
})

test('a cell of a spreadsheet stays in its sentence', async () => {
  await open('It costs  euro')
  // ' euro' has five characters, so the cursor ends up between the two spaces.
  await userEvent.keyboard('{ArrowLeft>5/}')
  paste((data) =>
    data.setData('text/html', '<table>\n <col width=64>\n <tr height=20>\n  <td>42</td>\n </tr>\n</table>'),
  )
  expect(text.value).toBe('It costs 42 euro')
})

test('a pasted picture is offered for upload, again when that fails, and comes into the editor that is there then', async () => {
  const url = "data:image/svg+xml,%3Csvg%20xmlns='http://www.w3.org/2000/svg'/%3E"
  const error = vi.fn(() => Promise.resolve(true))
  const fail = (_done: null, failed: OnFailure) => void failed(new ApiFailure(500, {}))
  let end = () => {}
  const endLater = (done: (files: object[]) => void) => (end = () => done([{ url, name: 'plan.png' }]))
  // The first request fails at once; the later ones stay open until the test calls `end`.
  const post = vi.fn().mockImplementationOnce(fail).mockImplementation(endLater)
  const prepare = vi.fn(() => ({ post }))
  replaceService('swalService', { error })
  replaceService('currentUser', { id: 1 })
  replaceService('deviceSession', { person: 'ada' })
  replaceService('otherTabs', { on: () => () => {}, tell: () => {} })
  replaceService('project_filesService', { upload_file: { prepare } } as never)
  replaceService('cardStore', { tryGet: () => ({ id: 7, project_id: 1 }) } as never)
  replaceService('cardModelStore', {
    on: () => () => {},
    loader: () => ({ getForCard: () => Promise.resolve() }),
    getCardAvailableAttributes: () => [],
    getCardAttributes: () => [],
  } as never)

  await open('', { card_id: 7 })
  const file = new File(['x'], 'plan.png', { type: 'image/png' })
  paste((data) => {
    data.items.add(file)
    // The only text is the name of the file, and the picture is offered all the same. With a real
    // text beside it, as in the test of pasted texts above, it is left out.
    data.setData('text/plain', file.name)
  })
  const send = page.getByText('Upload and insert')
  await send.click()
  await expect.poll(() => error).toHaveBeenCalledExactlyOnceWith('An error occured while uploading your file')
  expect(text.value).toBe('')
  // The offer outlasts the failure, so the same file can be sent again without another paste.
  await send.click()
  await expect.poll(() => post).toHaveBeenCalledTimes(2)
  // The editor that began the upload is gone before the answer comes. The next one for the same
  // card has to receive the picture.
  app?.unmount()
  await open('', { card_id: 7 })
  end()
  await expect.poll(() => text.value).toBe(`![plan.png](${url} "plan.png")`)
  expect(prepare).toHaveBeenLastCalledWith({ project_id: 1, files: [file] })
  expect(sessionStorage).toHaveLength(0)
  await expect.poll(() => document.querySelector('.uploading-image, .drop')).toBeNull()
  await expect.element(editor).toHaveFocus()
})

test('a host adds a button of its own, here with a form in its drop', async () => {
  const callback = vi.fn()
  const options = [1, 2].map((value) => ({ value, label: `Size ${value}` }))
  // The options have numbers as values, but the form hands back the string '2'.
  const fields = { size: new SelectField({ label: 'Size', value: '2', options }) }
  const item = MenuDropItem({ label: 'More', content: (view) => MenuForm(view, { fields, callback }) })
  await open('', { toolbarItems: [() => item] })
  await button('More').click()
  await button('Add').click()
  expect(callback).toHaveBeenCalledWith({ size: '2' })
  // Sending the form leaves the drop open; Cancel is what closes it.
  await button('Cancel').click()
  await expect.element(button('Add')).not.toBeInTheDocument()
})

test('the service makes an editor in any element, which ends with its screen', async () => {
  const { createEditor, toMarkdown } = services.richTextService
  // The element is not part of the page, and the editor works in it nonetheless.
  const [element, screen] = [document.createElement('div'), new Screen()]
  const view = await createEditor(element, { screen, text: '- one' })
  // A bullet may be read as '-' but is written as '*'.
  expect(toMarkdown(view)).toBe('* one')
  screen.end()
  expect(element.innerHTML).toBe('')
})
