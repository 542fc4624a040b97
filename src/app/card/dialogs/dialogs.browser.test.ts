import { afterEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { replaceService, services } from '@/app/registry'
import { card, project } from '@/gallery/examples/workspaces'
import { ApiFailure, type OnSuccess } from '@/services/apiTypes'
import '@/styles/tokens.css'
import '@/styles/base.css'

const push = vi.fn(() => Promise.resolve())
replaceService('router', { push })
replaceService('connectivity', { offline: false })
afterEach(async () => {
  // A dialog left open fails its own test here instead of covering the page of the next one.
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  vi.restoreAllMocks()
})

const button = (name: string) => page.getByRole('button', { name, exact: true })

/** An action of the server that keeps what it was sent. */
function answering(answer: unknown) {
  // The callback runs within the call itself, so an answer is there before `get`, `post` or `put`
  // returns.
  const send = (done: OnSuccess<unknown>) => done(answer, undefined as never)
  return { prepare: vi.fn((_values: object) => ({ get: send, post: send, put: send })) }
}

test('a move that is not confirmed, or refused, leaves the dialog ready for another try', async () => {
  // The move itself does nothing here. The test plays its part by calling the callbacks that the
  // dialog handed over as the third argument.
  const moveTo = vi.spyOn(services.cardActions, 'moveTo').mockReturnValue()
  services.orgStore.upsert({ id: project.owner.id, permission: 2 })
  const closed = vi.fn()
  void services.cardMoveModal.open(card, closed)
  await page.getByRole('treeitem', { name: /Save as new workspace/ }).click()
  await button('Move').click()
  // The button stays disabled while the move is under way, so that it can't be started twice.
  await expect.element(button('Move')).toBeDisabled()
  const [, target, steps] = moveTo.mock.calls[0]
  expect(target).toMatchObject({ board: null, groups: [], org: { id: project.owner.id }, isCopy: false })

  // Cancelling the question must enable Move again, or the second click below would find a
  // disabled button.
  steps.confirm(() => {})
  await page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click()
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument()
  await button('Move').click()
  steps.failed!(new ApiFailure(409, { error: 'No more workspaces' }))
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('No more workspaces')
  await button('OK').click()
  await expect.element(button('Move')).toBeEnabled()

  // A finished job closes the dialog and opens the new workspace by its slug.
  steps.projectDone!({ ...project, slug: 'new-one' })
  await expect.poll(() => closed).toHaveBeenCalledOnce()
  expect(push).toHaveBeenCalledWith({ name: 'project', params: { projectId: 'new-one' } })

  // A job that ends after its dialog leads nobody away.
  steps.projectDone!({ ...project, slug: 'late-one' })
  expect(push).toHaveBeenCalledOnce()
})

test("a card's own fields are saved without empty options, beside those of a colleague", async () => {
  const field = { id: 90, type: 'text', name: 'Note' }
  const theirs = { id: 91, type: 'text', name: 'Added meanwhile' }
  // An empty list is enough of an answer, since the test looks at what was sent.
  const update_self_attributes = answering([])
  const loaded = { ...field, opts: { prefix: '', suffix: 'kg' } }
  const get_self_attributes = answering([loaded])
  // The form of a field asks for the options of its type, which no test here is about.
  vi.spyOn(window, 'fetch').mockReturnValue(new Promise(() => {}))
  Object.assign(services.cardsService, { get_self_attributes, update_self_attributes })
  services.cardStore.update(card, { has_self_attributes: true })
  void services.cardSelfAttributesModal.open(card)
  await expect.element(button('Save')).toBeEnabled()
  // From here on the server also lists a colleague's field. Saving has to read the fields again,
  // or the update would go out without it.
  Object.assign(services.cardsService, { get_self_attributes: answering([loaded, theirs]) })
  await button('Save').click()
  // The flag was set to true before the dialog opened, so its change shows that the save has been
  // carried through.
  await expect.poll(() => card.has_self_attributes).toBe(false)
  expect(update_self_attributes.prepare.mock.calls).toMatchObject([
    [{ card_id: card.id, attributes: [field, theirs] }],
  ])
  // `toMatchObject` above lets extra properties pass. This compares the whole options object, so a
  // leftover empty `prefix` would fail.
  expect(update_self_attributes.prepare.mock.calls[0][0]).toHaveProperty('attributes.0.options', {
    suffix: 'kg',
  })
})

test('a workspace is saved as a template of its organisation', async () => {
  const create_template = answering({ ...project, id: 99, is_template: true })
  Object.assign(services.organizationsService, { create_template })
  services.appContext.refresh = () => Promise.resolve()
  Object.assign(services.appContext.teams[0], { uuid: 'org', canCreate: true })
  services.currentUser.isMemberOf = () => true
  // How the dialog ends doesn't matter here, but a rejection that nobody handles would fail the
  // run.
  services.cardSaveAsTplModal.open(project.top_level_card).catch(() => {})
  await page.getByLabelText('Template name:').fill('Launch plan')
  await page.getByRole('checkbox', { name: /do not copy cards/ }).click()
  await button('Create').click()
  // 99 is the id in the server's answer, so finding it in the store shows that the answer was
  // taken in.
  await expect.poll(() => services.projectStore.exists(99)).toBe(true)
  // The checkbox says "do not copy" while the server is asked whether to include, so a ticked box
  // is sent as false.
  expect(create_template.prepare.mock.calls).toMatchObject([
    [{ org_id: project.owner.id, title: 'Launch plan', template_id: project.id, include_cards: false }],
  ])
})

test('the calendar feed of a board shows the address for one date field', async () => {
  const get_url = answering('https://example.com/feed.ics')
  replaceService('calendarService', { get_url } as never)
  services.cardICalendarModal.open({ id: 1 }, 5)
  await expect.element(page.getByRole('textbox')).toHaveValue('https://example.com/feed.ics')
  expect(get_url.prepare).toHaveBeenCalledWith({ card_id: 1, attr_id: 5 })
  // The hook after each test waits for the dialog to go, so it has to be closed here.
  await button('Close').last().click()
})
