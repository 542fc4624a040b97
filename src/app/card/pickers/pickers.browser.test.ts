/*
 * Drives the picker dialogs in a real browser, by mouse and keys, against the example workspaces
 * of the gallery. Tests open a dialog through open, which remembers it so that afterEach can
 * dismiss it. Elements are found by role and name, so the tests also hold the dialogs to their
 * accessible names. Where the order of answers matters, a test replaces the loader or a service
 * and answers by hand.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { openModal, type OpenDialog } from '@/app/common/modal'
import { replaceService, services } from '@/app/registry'
import { card, project } from '@/gallery/examples/workspaces'
import { ApiFailure } from '@/services/apiTypes'
import type { Card } from '@/services/records'
import '@/styles/tokens.css'
import '@/styles/base.css'
import type { CardActions } from '../cardActions/cardActions'
import ProjectBrowser from './ProjectBrowser.vue'

const { addCardLinkModal, cardBrowserModal, cardStore, cardTargetModal, tarselServiceFactory } = services
replaceService('connectivity', { offline: false })

let opened: Pick<OpenDialog<never>, 'dismiss' | 'catch'>
const open = <Dialog extends typeof opened>(dialog: Dialog): Dialog => {
  // Dismissing may reject the dialog, and Vitest fails a run on an unhandled rejection. A test
  // that awaits the dialog itself still sees the failure.
  dialog.catch(() => {})
  return (opened = dialog)
}
afterEach(async () => {
  vi.restoreAllMocks()
  opened.dismiss()
  // Waits until the dialog is gone, or the next test could find the elements of two.
  await expect.element(page.getByRole('search')).not.toBeInTheDocument()
})

/**
 * Without exact, 'Select' would also match 'Select a type of group'.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true })
const row = (name: string | RegExp) => page.getByRole('treeitem', { name })
const chosenRow = () => page.getByRole('treeitem', { selected: true })
/**
 * Reads the document at once and doesn't wait, so results that are still to come need expect.poll.
 */
const titles = () => [...document.querySelectorAll('.card-tile-title')].map(({ textContent }) => textContent)

/** Enter that comes later, when a card has been found, takes that. */
async function search(text: string): Promise<void> {
  // Submitting the form directly makes the search independent of where the focus is.
  const field = page.getByPlaceholder('Search...')
  await field.fill(text)
  ;(field.element() as HTMLInputElement).form!.requestSubmit()
}

test('the last of 5,000 cards is reached by keys alone, with few rows drawn', async () => {
  const dialog = open(cardBrowserModal.open(project.owner))
  await expect.element(row('Parts catalogue')).toBeVisible()
  await expect.element(button('Select')).toBeDisabled()
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowRight}')
  // The cards must be there before End is pressed, or it would stop at whatever row is last by
  // then.
  await expect.element(row(/Screw 1$/)).toBeVisible()
  await userEvent.keyboard('{End}{Enter}')
  await expect.element(chosenRow()).toHaveTextContent('Cable 5000')
  expect(page.getByRole('treeitem').elements().length).toBeLessThan(40)
  await userEvent.keyboard('{Tab}{Tab}{Enter}')
  // The answer has to be the store's own record, not an equal copy. Cable 5000 has the id 5999.
  expect(await dialog).toBe(cardStore.get(5999))
})

test('results are sorted, choose their first card and refuse archived ones', async () => {
  void open(cardBrowserModal.open(null, project.top_level_card))
  await expect.element(chosenRow()).toHaveTextContent('Spring launch')
  await search(' box ')
  await expect.element(page.getByText('4 card(s) in 1 workspace(s)')).toBeVisible()
  // An archived card's row is disabled, so force skips the wait for it to become clickable. The
  // choice must stay on the first result.
  await row('Tin box').click({ force: true })
  await expect.element(chosenRow()).toHaveTextContent('#11 in PackagingFold a box')

  await button('Options').click()
  await button('Sorted by A-Z').click()
  const byReference = page.getByRole('button', { name: /^Reference/ })
  // The first click sorts by reference, and the second on the same button reverses that order,
  // which brings 'Tin box' to the front.
  await byReference.click()
  await expect.poll(() => titles()[1]).toBe('Print the box')
  await byReference.click()
  await expect.poll(() => titles()[0]).toBe('Tin box')
  // Closes the options only; the dialog is still needed below.
  await userEvent.keyboard('{Escape}')

  await search('nothing of the kind')
  await expect.element(page.getByText('0 card(s) in 0 workspace(s)')).toBeVisible()
  await expect.element(button('Select')).toBeDisabled()
  await button('Back to tree view').click()
  // Leaving the results brings back the choice that the dialog started with.
  await expect.element(chosenRow()).toHaveTextContent('Spring launch')
})

test('what is typed is searched for, until then nothing is chosen, and Enter takes what is found', async () => {
  const dialog = open(cardBrowserModal.open(null, project.top_level_card))
  await expect.element(button('Select')).toBeEnabled()
  await page.getByPlaceholder('Search...').fill('Fold a box')
  await expect.element(button('Select')).toBeDisabled()
  await expect.element(chosenRow()).toHaveTextContent('Fold a box')
  // Enter has to wait for this: before a card is found it would search instead of taking one.
  await expect.element(button('Select')).toBeEnabled()
  await userEvent.keyboard('{Enter}')
  expect((await dialog).title).toMatch('Fold a box')
})

test('a choice ends when it no longer shows', async () => {
  void open(cardBrowserModal.open(project.owner))
  await row('Parts catalogue').click()
  await userEvent.keyboard('{ArrowRight}')
  await row(/Screw 1$/).click()
  await expect.element(button('Select')).toBeEnabled()
  // The first press goes from the card to its workspace, the second folds that and so hides the
  // chosen card.
  await userEvent.keyboard('{ArrowLeft}{ArrowLeft}')
  await expect.element(button('Select')).toBeDisabled()

  await row('Parts catalogue').click()
  await search('Tin box')
  await expect.element(page.getByText('1 card(s) in 1 workspace(s)')).toBeVisible()
  // The only result is archived, so nothing replaces the earlier choice, which is hidden now and
  // must not remain in force.
  await expect.element(button('Select')).toBeDisabled()

  await search('Fold a box')
  await expect.element(button('Select')).toBeEnabled()
  // Among the results this row is the heading of a workspace. Folding it hides the chosen card.
  await row(/^Spring launch/).click()
  await expect.element(button('Select')).toBeDisabled()
})

/** The pages that searches ask for, for the test to answer; each search has so many. */
function heldPages(count: number) {
  const asked: { text: string; resolve(cards: Card[]): void; reject(failure: Error): void }[] = []
  vi.spyOn(cardStore.loader(), 'searchPages').mockImplementation(async function* (text) {
    // The generator halts at each page, so the next one is asked for only after the one before was
    // answered. The newest entry of the list is therefore the page being waited for.
    for (let page = 0; page < count; page++)
      yield await new Promise<Card[]>((resolve, reject) => asked.push({ text, resolve, reject }))
  })
  return asked
}

test('the first page of a search can be chosen from, and the last one leaves that choice alone', async () => {
  const pages = heldPages(2)
  void open(cardBrowserModal.open(project.owner))
  await search('box')
  // On a busy machine, a text is searched for before Enter, and by it.
  pages.at(-1)!.resolve([cardStore.get(12)])
  await row('Print the box').click()
  // This is now the second page. Its card sorts before the chosen one, so the choice must follow
  // the card and not the position.
  pages.at(-1)!.resolve([cardStore.get(11)])
  await expect.poll(titles).toEqual(['Fold a box out of one sheet', 'Print the box'])
  await expect.element(chosenRow()).toHaveTextContent('Print the box')
})

test('a slow older search never replaces a newer one, and a failed one says why and chooses nothing', async () => {
  const searches = heldPages(1)
  void open(cardBrowserModal.open(null, project.top_level_card))
  // Typing may already have started a search for the same text before it was submitted, and only
  // the last of them counts.
  const searchFor = (text: string) => searches.findLast((one) => one.text === text)!
  for (const text of ['old', 'new']) await search(text)
  searchFor('new').resolve([cardStore.get(12)])
  await expect.poll(titles).toEqual(['Print the box'])
  // The older search answers after the newer one, and its card must not show up.
  searchFor('old').resolve([cardStore.get(11)])
  await search('(')
  // While a search is under way, the earlier results stay.
  expect(titles()).toEqual(['Print the box'])
  searchFor('(').reject(new ApiFailure(400, { error: 'A bracket is not closed' }))
  await expect.element(page.getByRole('alert')).toHaveTextContent('A bracket is not closed')
  // After the failure the tree is back in place of the results.
  await expect.element(row('Parts catalogue')).toBeVisible()
  await expect.element(button('Select')).toBeDisabled()
})

test('a target starts with the groups of the card, which the selector changes', async () => {
  const dialog = open(cardTargetModal.open(card))
  await button('Stage Doing').click()
  // Done takes the place of Doing, since this kind of group allows one choice. Teams, further
  // down, takes Press and Legal together.
  await page.getByText('Done', { exact: true }).click()
  await expect.element(button('Remove: Doing')).not.toBeInTheDocument()
  await userEvent.keyboard('{Escape}')
  await button('Select a type of group').click()
  await page.getByText('Teams').click()
  await page.getByText('Press').click()
  await page.getByText('Legal').click()
  await userEvent.keyboard('{Escape}')
  await button('Remove: Legal').click()
  await button('Select').click()
  // Photography came with the card and was not touched; Legal was added and removed again.
  const { board, groups, org } = await dialog
  expect([org.id, board.id, ...groups.map(({ title }) => title)]).toEqual([
    5,
    1,
    'Photography',
    'Done',
    'Press',
  ])
})

test('groups that another board lacks are dropped for good', async () => {
  const dialog = open(cardTargetModal.open(card))
  await expect.element(button('Stage Doing')).toBeVisible()
  await row('Parts catalogue').click()
  await expect.element(page.getByText('Contexts:')).not.toBeInTheDocument()
  // Going back to the first board must not revive the groups that were dropped on the way.
  await row('Spring launch').click()
  await expect.element(page.getByText('Contexts:')).toBeVisible()
  await button('Select').click()
  expect((await dialog).groups).toEqual([])
})

test('a link into a column of a value has fields of its own; a refusal leaves the choice for another try', async () => {
  // The bare mock answers nothing by itself. The test calls the callbacks it was given: argument 5
  // for success, argument 6 for failure.
  const createLink = vi.fn<CardActions['createLink']>()
  const [handleCardEnter, refreshFilterAfterCardChange, alert] = [vi.fn(), vi.fn(), vi.fn()]
  replaceService('cardActions', { createLink })
  replaceService('boardContext', { refreshFilterAfterCardChange })
  tarselServiceFactory.registerGlobalErrorHandler(alert)
  const board = project.top_level_card
  const dialog = open(addCardLinkModal.open(board, [], [{ handleCardEnter } as never], { 3: 8 }))
  await expect.element(page.getByRole('radio', { name: 'Card mirror' })).toBeDisabled()
  await row('Parts catalogue').click()
  await button('Create').click()
  // Create is disabled while the request is under way, so a second click can't make a second link.
  await expect.element(button('Create')).toBeDisabled()
  expect(createLink.mock.calls[0].slice(0, 5)).toEqual([board, 2, true, [], { 3: 8 }])
  // The refusal reaches the global error handler and makes Create available again, with the choice
  // kept.
  createLink.mock.calls[0][6]!(new ApiFailure(403))
  expect(alert).toHaveBeenCalledOnce()
  await button('Create').click()
  createLink.mock.calls[1][5]!(card)
  await dialog
  expect(refreshFilterAfterCardChange).toHaveBeenCalledWith(card)
  expect(handleCardEnter).toHaveBeenCalledWith(card, false)
})

test('the workspaces are those of the owner chosen last, and a new one is offered where the user may make it', async () => {
  // Holds the answer for the user's own workspaces back until the test gives it.
  let answerOwn!: (answer: object) => void
  replaceService('userService', {
    list_projects: () => ({ get: () => new Promise((resolve) => (answerOwn = resolve)) }),
    list_shared_projects: () => ({
      // Answers by callback as well as by promise, so either way of asking works.
      get: (done?: (projects: object[]) => void) => {
        done?.([project])
        return Promise.resolve({ data: [project] })
      },
    }),
  } as never)
  const onChanged = vi.fn()
  // The browser component is opened in a modal of its own here, and Vue calls onChanged for its
  // changed event.
  void open(openModal(ProjectBrowser, { withSaveOption: true, onChanged }))
  await button('Team Your workspaces').click()
  await expect.element(button('Shared workspaces')).toBeVisible()
  await button('Acme / Design').click()
  await expect.element(row('Spring launch')).toBeVisible()
  // The list of the first owner arrives after another was chosen, and must be ignored.
  answerOwn({ data: [] })
  expect(onChanged).not.toHaveBeenCalled()
  await row('Save as new workspace').click()
  await expect
    .poll(() => onChanged.mock.calls)
    .toMatchObject([[{ org: { id: 5 }, team: { id: 1 }, project: null, card: { id: 'new' } }]])

  // While the next list is on its way, the choice is still one of this team.
  await button('Team Acme / Design').click()
  // This list is never answered, so the button keeps the name of the team.
  await button('Your workspaces').click()
  await expect.element(button('Team Acme / Design')).toBeVisible()
  // Nothing there shows as chosen.
  await button('Team Acme / Design').click()
  // The shared list answers at once. The new workspace chosen before is not carried over, as none
  // can be made there.
  await button('Shared workspaces').click()
  await expect.poll(() => onChanged.mock.lastCall).toMatchObject([{ org: { id: 'shared' }, card: null }])
})
