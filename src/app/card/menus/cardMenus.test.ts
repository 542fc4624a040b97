import { expect, it, vi } from 'vitest'
import type { MenuItemSpec } from '@/app/common/menu'
import type { Card, CardGroup } from '@/services/records'
import { openClient, stateOf } from '../cardActions/testClient'

/**
 * Opens a client and returns it with lookups by title. `shown` is the live state of the replaced
 * board view, so a test changes the filter simply by assigning to it, even after a menu has been
 * built.
 */
async function open(user = 'ada', slug = 'spring-launch') {
  const client = await openClient(user, slug)
  await import('@/app/cardModules')
  const { replaceService } = await import('@/app/registry')
  const { services, project } = client
  const shown = { query: '', withDescendants: false, searchFailed: false }
  replaceService('boardContext', {
    ...services.boardContext,
    isActive: () => true,
    getSearch: () => shown as never,
    top: () => shown as never,
    areArchivedIncluded: () => false,
    areAllDescendantsIncluded: () => shown.withDescendants,
    // The filter is a plain, case-sensitive substring of the title, and an empty query matches
    // every card.
    matchCard: ({ title }) => title.includes(shown.query),
  })
  replaceService('cardModal', {})
  // The subscription items depend on this and not on the role.
  services.currentUser.isAuthenticated = () => true
  // The `!` trusts the title to exist in the test data. A wrong title shows up later as an
  // undefined card.
  const card = (title: string) => services.cardStore.query({ title }).first()!
  const group = (title: string) => services.cardGroupStore.query({ title }).first()!
  const batchMenu = (parent: Card, group?: CardGroup) =>
    services.cardBatchEditMenuFactory.getItems({ project, parent, group })
  return { ...client, replaceService, shown, card, group, batchMenu, board: project.top_level_card }
}

/**
 * Separators are strings without a label and come out as `--`, so the expected texts also check
 * where the sections begin.
 */
const labels = (items: MenuItemSpec[]) => items.map((item) => item.label ?? item.subheader ?? '--').join(', ')
const find = (items: MenuItemSpec[], label: string) => items.find((item) => item.label === label)!
const choose = (items: MenuItemSpec[], label: string) => (find(items, label).action as () => void)()

it('offers for a card what its kind, its state and the role allow', async () => {
  const { services, project, board, card } = await open()
  const plain = card('Repair evenings in the shops')
  const menu = (one: Card, options = {}) => services.cardActionsMenuFactory.getItems(one, options)
  const states = 'Mark as Done, Mark as In the shops, Mark as ...'
  const extras = 'Add to favorites, Get shareable link, Make this card recurring'

  const whole = menu(plain, { editable: true, showPrint: true })
  expect(labels(whole)).toBe(
    `View card, ${states}, Edit fields, Set context, Set card type, --, Print, ${extras}, --, ` +
      'Duplicate, Move, Archive, Delete',
  )
  // Items that need the server carry `offline: false`. Filtering them out leaves what still works
  // without a connection.
  expect(labels(whole.filter(({ label, offline }) => label && offline !== false))).toBe('View card, Print')
  // The spread makes a changed copy, so the card in the store keeps its real state for the checks
  // that follow.
  expect(labels(menu({ ...board, is_archived: true }))).toBe('View card, --, Restore')
  expect(labels(menu({ ...plain, is_link: true }, { hideOpenModal: true, hideGroupTypes: true }))).toBe(
    `${states}, --, Archive, Delete`,
  )
  // A card that is archived only through a card above it gets no "Restore", unlike the archived
  // board before it.
  expect(labels(menu({ ...plain, is_parent_archived: true }, { editable: true }))).toBe(
    'View card, --, Delete',
  )

  // With no permissions left, viewing and the favorites remain.
  services.projectStore.update(project, { user_permissions: [] })
  expect(labels(menu(plain, { editable: true }))).toBe('View card, --, Add to favorites')
})

it('makes a request of a card with a plausible address, and takes it back', async () => {
  const { services, project, board } = await open('ada', 'support-desk')
  // Takes a card directly on the board that has no request yet, since the menu has to offer to
  // create one.
  const plain = services.cardStore.query((one) => one.parent_id === board.id && !one.from_request).first()!
  const [form] = await services.requestFormStore.loader().loadAllForProject(project)
  form.anonymous_email_field_idx = null
  // The mocked dialog never calls the confirmation callback. The test takes that callback and the
  // validator from the recorded call and runs them itself.
  const input = vi.spyOn(services.swalService, 'input').mockResolvedValue('')
  const menu = () => services.cardActionsMenuFactory.getItems(plain)

  choose(find(menu(), 'Create a request').submenu as MenuItemSpec[], form.name)
  const [, confirmed, options] = input.mock.calls[0]
  // This address lacks a dot after the at sign and is refused, while the next one has it and
  // passes.
  await expect(options!.inputValidator!('jo.doe@example')).rejects.toThrow('Invalid email address!')
  await options!.inputValidator!('jo@example.com')
  confirmed('jo@example.com')
  await expect.poll(() => plain.from_request?.email).toBe('jo@example.com')
  choose(menu(), 'Delete associated request')
  await expect.poll(() => plain.from_request).toBeNull()
})

it('sets a state through the group that stands for it', async () => {
  const { services, card } = await open()
  const plain = card('Repair evenings in the shops')
  const menu = () => services.statesMenuFactory.getItems(plain, { filters: 'completed' })
  expect(labels(menu())).toBe('Groups linked to a state, Done, In the shops, --, Built-in States, Completed')
  // The group is chosen rather than the built-in state, and the menu is then rebuilt on each poll
  // because `selected` belongs to freshly made items.
  choose(menu(), 'Done')
  await expect.poll(() => find(menu(), 'Done').selected!()).toBe(true)
  // The built-in state is neither selected nor open to choice while the group stands for it.
  expect([find(menu(), 'Completed').selected!(), find(menu(), 'Completed').disabled!()]).toEqual([
    false,
    true,
  ])
})

it('offers the batches that the role allows, and those of states only for a group with cards', async () => {
  const { services, project, board, group, batchMenu, shown } = await open()
  // The state item comes first when there is one, so the first label shows whether it was offered.
  // Without it, the item for fields moves up.
  expect(batchMenu(board, group('To do'))[0].label).toBe('Mark all cards as completed')
  expect(batchMenu(board, group('Done'))[0].label).toBe('Re-open all cards')
  expect(batchMenu(board)[0].label).toBe('Set field for all cards')
  // Its cards are on a sub-board.
  expect(batchMenu(board, group('Prepare'))[0].label).toBe('Set field for all cards')
  // With sub-boards included, the group has cards to show and the state item appears.
  shown.withDescendants = true
  expect(batchMenu(board, group('Prepare'))[0].label).toBe('Mark all cards as completed')
  services.projectStore.update(project, { user_permissions: [] })
  expect(labels(batchMenu(board, group('To do')))).toBe('Subscribe to all, Unsubscribe to all')
})

it('says how many sub-cards are deleted along, but for those that are asked about anyway', async () => {
  const { services, replaceService, card } = await open()
  const { lossBelow } = await import('./lossBelow')
  // In a search, only the card itself may be here.
  replaceService('boardContext', { isActiveProject: () => false })
  const shoot = card('Photo shoot in the old mill')
  // A function, because the store is emptied and filled again during the test and each call has to
  // query it anew.
  const below = () => services.cardStore.scopedByParent(shoot, undefined, true).query().toArray()
  const count = below().length
  // Makes sure that the card has descendants deeper than its direct children. Otherwise the test
  // could not tell a full count from a shallow one.
  expect(count).toBeGreaterThan(shoot.nb_children)
  // After this, the right count can no longer come from the cards in the store.
  for (const one of below()) services.cardStore.remove(one)
  expect(await lossBelow([shoot])).toBe(`${count} sub-cards will be deleted, too`)
  // Querying again works because the call before has brought the sub-cards back into the store.
  const [first, ...others] = below()
  // All but one of the sub-cards are asked about themselves, which leaves one to mention. With
  // that one added too, the text is empty.
  expect(await lossBelow([shoot, ...others])).toBe('1 sub-card will be deleted, too')
  expect(await lossBelow([shoot, first, ...others])).toBe('')
})

it('deletes on a sub-board what it shows under the filter of that moment, and nothing elsewhere', async () => {
  const { services, project, card, shown, batchMenu } = await open()
  const titles = () => services.cardStore.scopedByProject(project, false).query().pluck('title')
  // Gives a card outside the sub-board a title that matches the later filter. It has to survive,
  // which shows that the batch stays within its board.
  await new Promise((done) => services.cardActions.update(card('Packaging'), { title: 'A large one' }, done))
  const before = titles()
  shown.withDescendants = true
  const menu = batchMenu(card('Photo shoot in the old mill'))
  // Set after the menu was built and before the item is chosen, so the test fails if the filter is
  // read too early.
  shown.query = 'large'
  vi.spyOn(services.swalService, 'confirmDelete').mockImplementationOnce(async (_title, _text, confirmed) => {
    // A colleague changes the view while the question stands.
    shown.query = ''
    // The query is empty by now. Cards chosen only at this point would be everything on the
    // sub-board, not just the two that match "large".
    await (confirmed as unknown as () => unknown)()
  })

  choose(menu, 'Delete all cards')
  await expect
    .poll(() => before.filter((title) => !titles().includes(title)))
    .toEqual(['Borrow the large softbox', 'Bring back the large softbox'])
})

// The first case moves within the mover's own workspace, the second into another one.
it.for([
  ['spring-launch', 'Packaging'],
  ['support-desk', 'Support desk'],
])('moves a column to a board of %s, and everybody sees what the server has', async ([slug, title]) => {
  // The watcher opens the target's workspace and does nothing else, so what it sees must have
  // reached it from the other client.
  const watcher = await open('ada', slug)
  const mover = await open()
  // The board is the watcher's record, but the batch sends only its id. With no groups, an empty
  // `group_id` goes along.
  const target = { board: watcher.card(title), groups: [] }
  mover.replaceService('cardTargetModal', { open: () => Promise.resolve(target) as never })
  const shoot = mover.card('Photo shoot in the old mill')
  const light = mover.card('Light and tripods')

  choose(mover.batchMenu(shoot, mover.group('Prepare')), 'Move all cards to')
  await expect.poll(() => watcher.services.cardStore.tryGet(light.id)?.parent_id).toBe(target.board.id)
  for (const { services, project } of [mover, watcher]) {
    // A newly opened client has no history of the move, so it serves as the measure for the two
    // that lived through it.
    const fresh = await openClient('ada', project.slug)
    await expect.poll(() => stateOf(services, project)).toEqual(stateOf(fresh.services, fresh.project))
  }
})

it('refuses a whole batch that would move one of its cards into itself', async () => {
  const { services, project, board, card, batchMenu, alerts, replaceService } = await open()
  const before = stateOf(services, project)
  // The target lies within the branch that the batch is about to move.
  const target = { board: card('Light and tripods'), groups: [] }
  replaceService('cardTargetModal', { open: () => Promise.resolve(target) as never })
  choose(batchMenu(board), 'Move all cards to')
  await expect.poll(() => alerts).toHaveLength(1)
  // Compared through a fresh client, so a batch carried out in part on the server would show.
  const fresh = await openClient('ada', project.slug)
  expect(stateOf(fresh.services, fresh.project)).toEqual(before)
})

it('does not say that a batch runs when its end has overtaken the answer', async () => {
  const { services, project, board } = await open()
  const { appEvents } = await import('@/app/common/appEvents')
  const says = vi.spyOn(services.swalService, 'showProcessingMessage')
  const answered = new Promise<void>((done) =>
    services.cardActions.batch(project, 'subscribe', {}, { parent_id: board.id }, done),
  )
  // Gives the batch one microtask to get under way before its end is announced.
  await Promise.resolve()
  // The end arrives here before the request is answered. The check has to wait for that answer,
  // because the message would be shown at that time.
  appEvents.emit('projectBatchEnd')
  await answered
  expect(says).not.toHaveBeenCalled()
})

it('keeps the groups of a schedule that this client does not know', async () => {
  const { services, project } = await open()
  const { cardGroupStore, cardStore, projectTaskActions, projectTaskStore } = services
  const tasks = await projectTaskStore.loader().loadAllForProject(project)
  const task = tasks.find(({ template_id }) => cardStore.get(template_id).title === 'Charge the batteries')!
  // A copy, so that the final comparison does not depend on the task's own array, which the update
  // could change.
  const groups = [...task.groups]
  // Makes the groups unknown to this client while the task still refers to them by id.
  for (const id of groups) if (cardGroupStore.exists(id)) cardGroupStore.removeById(id)

  // The task goes to the form's shape and back with only the frequency changed, which is where
  // unknown groups could get lost.
  const selection = { ...projectTaskActions.convertTaskToselected(task), frequency: 'daily' as const }
  await projectTaskActions.update({ ...task, ...projectTaskActions.convertSelectedToTask(selection) })
  expect(task.recurrence).toBe('daily')
  expect(task.groups).toEqual(groups)

  await projectTaskActions.delete(project, task)
  // The card that served as the template is deleted along with the schedule.
  expect([projectTaskStore.exists(task.id), cardStore.exists(task.template_id)]).toEqual([false, false])
})
