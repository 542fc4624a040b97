/*
 * Tests the menu of a group by building its items, finding rows by their label and using them as a
 * user would. The helpers open a client with a board, look up groups by title and narrow the
 * user's rights. Most effects are then read from the stores, others from spies on dialogs and
 * actions. Writes may still be under way after a row is used, so several tests wait until the
 * store shows the result.
 */
import { expect, it, vi } from 'vitest'
import { acceptWrites, refuseWrites } from '@/app/card/cardActions/testClient'
import type { CardGroup } from '@/services/records'
import { automationTitle } from '../automations/automationTitle'
import { post } from '../../../../server/testServer'
import { itemsOf, labelsOf, openMenus, row, use } from './testMenus'

/**
 * Must equal the label that the menu gives its select box, as rows are found by label.
 */
const state = 'Associate a state to this group:'

async function open() {
  const menus = await openMenus()
  const { services, board } = menus
  const options = { parent: board, showOrderBy: true }
  // Builds the items anew on each call, so a test sees the effect of what it changed in between.
  const items = (title: string) =>
    services.groupActionsMenuFactory.getActionItems(menus.group(title), options)
  return { ...menus, options, items }
}

it('offers what fits the group, the workspace and the rights, and finds its pages among that', async () => {
  const { services, project, board, group, type, items, options, allowOnly } = await open()
  const pageOf = (showOrderBy: boolean) =>
    services.groupActionsMenuFactory.get(group('Done'), { ...options, showOrderBy, startAt: 'dates' })
      .defaultPath?.[1][0]
  // The page number counts only items with a submenu, from 1: style, order, actions on cards,
  // automations, dates. Dates is thus 5, and 4 once the order item is left out.
  expect([pageOf(true), pageOf(false)]).toEqual([5, 4])

  await services.cardGroupStore.loader().loadAllArchivedOfType(type('Status'), board)
  // An archived group loses the items for cards, dates and permissions, and offers Restore instead
  // of Archive.
  expect(labelsOf(items('Old plan'))).toEqual([state, 'Order by', 'Subscribe', 'Restore', 'Delete'])
  services.projectStore.update(project, { is_template: true })
  // A template also drops subscribing and archiving, but its groups can still be deleted.
  expect(labelsOf(items('Done'))).toEqual([state, 'Order by', 'Delete'])
  services.projectStore.update(project, { is_template: false })
  // Called with nothing, it leaves no rights. What remains does not depend on the right to edit
  // the group; subscribing hangs on can_edit of the project itself.
  allowOnly()
  expect(labelsOf(items('Done'))).toEqual(['Order by', 'Actions on cards', 'Subscribe'])
  // The dates page is no longer among the items, so the menu gets no default path and starts at
  // its first page.
  expect(pageOf(true)).toBeUndefined()
})

it('keeps both of two quick edits, and nothing of a refused one', async () => {
  const { group, items, alerts } = await open()
  const style = itemsOf(items('To do')[0].submenu)
  // Both edits start before either is answered, so an edit that sent the whole group would carry
  // the old value of the other field.
  await Promise.all([
    use(row(style, 'Description'), 'Agreed'),
    use(row(style, 'Always show description'), true),
  ])
  expect(group('To do')).toMatchObject({ description: 'Agreed', always_show_description: true })

  await refuseWrites()
  // This text is already stored, so nothing is sent. With writes refused, a request would have
  // raised an alert.
  await use(row(style, 'Description'), 'Agreed')
  expect(alerts).toEqual([])
  await expect(use(row(style, 'Description'), 'Not agreed')).rejects.toThrow()
  await acceptWrites()
  // The refused text is gone again, and the one alert belongs to it.
  expect([group('To do').description, alerts.length]).toEqual(['Agreed', 1])
})

it('asks about the state of the cards unless all are known to have it', async () => {
  const { services, group, items, cardIn } = await open()
  const ask = vi.spyOn(services.swalService, 'ask').mockResolvedValue()
  const choose = (id: string | null) => use(row(items('Done'), state), { id })
  // Choosing the state that a group already has does nothing. Clearing it first makes the next
  // choice a real change, whatever the state was.
  await choose(null)
  await choose('completed')
  expect(ask).not.toHaveBeenCalled()

  await choose(null)
  // With a card of the group gone from the store, the client no longer knows the state of all its
  // cards, so it has to ask.
  services.cardStore.remove(cardIn('Done'))
  await choose('completed')
  expect([ask.mock.calls.length, group('Done').card_state]).toEqual([1, 'completed'])
})

// The answer decides about the cards: true archives them too, false archives without them, and a
// closed dialog, which rejects, archives nothing.
it.each([
  { answer: () => Promise.resolve(true), archived: [[true]] },
  { answer: () => Promise.resolve(false), archived: [[false]] },
  { answer: () => Promise.reject(new Error('closed')), archived: [] },
])('archives a group as the dialog is answered: $archived', async ({ answer, archived }) => {
  const { services, group, items } = await open()
  const dialog = vi.spyOn(services.swalService, '_').mockImplementation(answer)
  const archive = vi.spyOn(services.cardGroupActions, 'archive').mockResolvedValue()
  // The dialog must take its number from the counter of the group, not from the cards that happen
  // to be loaded.
  services.cardGroupStore.update(group('Done'), { nb_cards: 120 })
  // allSettled, because the row may reject when the dialog is closed, and the checks below must
  // still run.
  await Promise.allSettled([use(row(items('Done'), 'Archive'))])
  expect(dialog.mock.calls).toMatchObject([[{ text: 'This group contains 120 cards.' }]])
  expect(archive.mock.calls.map(([, withCards]) => [withCards])).toEqual(archived)
})

it('adds, lists and removes automations, and forgets those that a colleague removed', async () => {
  const { services, board, group, items } = await open()
  const { cardActionTypeStore, cardGroupActionStore } = services
  const todo = group('To do')
  await cardActionTypeStore.loader().loadAll()
  // Read again for each check, since the panel lists the automations as they are at that moment.
  const panel = () => itemsOf(row(items('To do'), 'Automations').submenu)
  const creators = itemsOf(row(panel(), 'Add automated action').submenu)
  const markets = itemsOf(row(itemsOf(row(creators, 'Add to group').submenu), 'Set markets').submenu)
  // Neither pick is awaited, so the second is made while the first may still be on its way. Both
  // have to end up in the list.
  use(row(markets, 'France'))
  use(row(markets, 'Germany'))
  await vi.waitFor(() =>
    expect(labelsOf(panel())).toEqual(
      expect.arrayContaining(['Add to Market: France', 'Add to Market: Germany']),
    ),
  )

  const remove = (label: string) => (row(panel(), label).buttons![0].action as () => void)()
  remove('Add to Market: France')
  await vi.waitFor(() => expect(cardGroupActionStore.scopedByGroup(todo).count()).toBe(1))
  // Germany is still there, so the group keeps its flag after the first removal.
  expect(todo.has_actions).toBe(true)
  // Only the local store gets this automation, as if a colleague had removed it on the server.
  // loadAll must drop it, or the flag would stay true after Germany is removed below.
  cardGroupActionStore.insert({ id: 9999, group_id: todo.id, action: 'post_comment', options: {} })
  await cardGroupActionStore.loader().loadAll(todo, board)
  remove('Add to Market: Germany')
  await vi.waitFor(() => expect(todo.has_actions).toBe(false))
})

it('shows the stored person in the editor of an automation, and stores the one who is added', async () => {
  const { services, board, project, group } = await open()
  const { cardActionTypeStore, cardGroupActions, setAttributeCardActionMenuItemFactory: factory } = services
  const [type] = await cardActionTypeStore.loader().loadAll()
  const getItem = vi.spyOn(services.attributeGroupMenuFactory, 'getItem')
  const update = vi.spyOn(cardGroupActions, 'updateAction').mockResolvedValue()
  const place = { group: group('To do'), parent: board, project }
  const setting = (name: string, value: number) => ({ attr: { name, type: 'members', value } })
  const automation = (name: string) => ({ id: 1, group_id: 1, action: type.name, options: setting(name, 12) })

  // No field has this name, so there is nothing to edit. It also makes no call to getItem, which
  // is why the first call read below is the one for Owner.
  expect(factory.getEditorMenuItem(automation('Gone'), place, type)).toBeUndefined()
  factory.getEditorMenuItem(automation('Owner'), place, type)
  const [[field, { obj, attributeGroup }]] = getItem.mock.calls
  // The automation stores a bare id, 12, while the editor of the field expects a list of people,
  // [{ id: 12 }].
  expect(attributeGroup.getObjAttributeValue(obj, field)).toEqual([{ id: 12 }])
  attributeGroup.appendObjAttribute(obj, field, { id: 7 })
  // The way back: the added person is stored as the bare id 7 and takes the place of 12. The third
  // argument of updateAction holds the options.
  expect(update.mock.calls[0][2]).toEqual(setting('Owner', 7))
})

it('offers to set only fields that the user may edit, with the choices of those that the board lacks', async () => {
  const { services, board, project, group, allowOnly } = await open()
  const [type] = await services.cardActionTypeStore.loader().loadAll()
  const field = services.cardModelStore
    .getAttributesFromModels(({ name }) => name === 'Main task')
    .toArray()[0]
  // Leaves a single right, to edit this one field, so the other fields must vanish from the
  // submenu.
  allowOnly(['attribute', 'EDIT', field.id])
  const place = { group: group('To do'), parent: board, project }
  const creator = services.setAttributeCardActionMenuItemFactory.getCreatorMenuItem(place, type)!
  expect(labelsOf(itemsOf(creator.submenu))).toEqual(['Main task'])

  const { ActionTypeAttributeGroup } = await import('../automations/ActionTypeAttributeGroup')
  const fields = new ActionTypeAttributeGroup([field], board, () => Promise.resolve())
  // The choices arrive through a callback. They must not be empty even though the board itself
  // lacks the field.
  expect(await new Promise((done) => fields.getAttributeChoices(board, field, done))).not.toEqual([])
})

it('tells the editor of an automation of a refusal, so that it can send again', async () => {
  const { services, board } = await open()
  const { ActionTypeAttributeGroup } = await import('../automations/ActionTypeAttributeGroup')
  const [field] = services.cardModelStore.getAttributesFromModels(({ name }) => name === 'Cost').toArray()
  const fields = new ActionTypeAttributeGroup([field], board, () => Promise.reject(new Error('Refused')))
  // The promise resolves only when the fifth argument, the callback for failures, is called. If a
  // method kept the refusal to itself, the test would time out.
  for (const write of ['setObjAttribute', 'appendObjAttribute'] as const)
    await new Promise((failed) => fields[write]({}, field, 12, undefined, failed))
})

it('hears of what a colleague added while another panel showed', async () => {
  const { services, group, items } = await open()
  const { cardGroupActions, cardGroupActionStore } = services
  await cardGroupActions.addAction(group('To do'), 'post_comment', { message: 'Hi' })
  // Empties the local store, while the server keeps the automation. Only the loading that watch
  // starts can bring it back.
  cardGroupActionStore.removeAll({})
  const stop = row(items('To do'), 'Automations').options!.watch!(() => {}, undefined as never)
  await vi.waitFor(() => expect(cardGroupActionStore.count()).toBe(1))
  stop?.()
})

it('tells when automations could not be loaded, and tries again', async () => {
  const { items } = await open()
  const panel = row(items('To do'), 'Automations')
  // Fails one request only: the first load runs into it, and the second try gets through.
  await post('/test/rules', { path: '/actions', method: 'GET', status: 503, times: 1 })
  const stop = panel.options!.watch!(() => {}, undefined as never)
  const retry = () => row(itemsOf(panel.submenu), 'Try again')
  await vi.waitFor(() => expect(retry()).toBeDefined())
  use(retry())
  // The row to try again goes away once the automations have loaded.
  await vi.waitFor(() => expect(retry()).toBeUndefined())
  stop?.()
})

it('copies a group with its settings and its cards in their order', async () => {
  const { services, board, group } = await open()
  const { copyGroup } = await import('../dialogs/copyGroup')
  const original = group('In progress')
  // Puts the position before each title, so equal lists mean the same cards in the same places.
  // Sorting as text is enough, as both lists are sorted alike.
  const titlesIn = (of: CardGroup) =>
    services.cardStore
      .scopedByParentAndGroup(board, of, false)
      .query()
      .toArray()
      .map(({ title, groups }) => `${groups.find(({ id }) => id === of.id)!.position} ${title}`)
      .sort()
  await copyGroup(original, board, board)
  // The copy has the same title as the original, so the highest id tells which one is new.
  const copy = services.cardGroupStore.query({ title: 'In progress' }).sortBy('-id').first()!
  expect(copy).toMatchObject({ max_cards_limit: 12, card_state: 'in_progress', color: original.color })
  expect(copy.id).not.toBe(original.id)
  expect(titlesIn(copy)).toEqual(titlesIn(original))
})

// In the first case 0 must be printed and not taken for empty, and markup passes through
// unchanged. In the second, an unknown path, an inherited property and an expression all give
// empty text.
it.each([
  ['Set {{ attr.name }} to {{attr.value}}', 'Set <b>Size</b> to 0'],
  ['{{attr.gone.name}}|{{constructor.name}}|{{1 + 1}}', '||'],
])('fills the title %s by looking up paths only', (template, title) => {
  expect(automationTitle(template, { attr: { name: '<b>Size</b>', value: 0 } })).toBe(title)
})
