import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import type {
  Activity,
  Attribute,
  BoardPayload,
  Card,
  CardGroup,
  CardGroupType,
  CardModel,
  FieldValue,
  Project,
  ProjectMember,
  Role,
  User,
  View,
} from '../../src/services/records.ts'
import { db } from '../db.ts'
import { as, join } from '../testServer.ts'

type Caller = Awaited<ReturnType<typeof as>>
type Saved<Kind> = Kind & { id: number }

let ada: Caller
let project: Project
let board: number
let status: CardGroupType
let [todo, doing, done]: Saved<CardGroup>[] = []

async function send<Answer>(method: string, path: string, body: unknown = {}, sid?: string): Promise<Answer> {
  const { status, data } = await ada(path, { method, body, sid })
  if (status >= 400) throw new Error(`${method} ${path}: ${status} ${JSON.stringify(data)}`)
  return data as Answer
}
const read = async <Answer>(path: string) => (await ada(path)).data as Answer
const query = (text: string) => encodeURIComponent(text)

const addContext = (name: string, more: object) =>
  send<CardGroupType>('POST', `/projects/${project.id}/group-types`, { name, scope: 'project', ...more })
const addGroup = (type: CardGroupType, title: string, more = {}) =>
  send<Saved<CardGroup>>('POST', `/cards/${board}/groups`, { type_id: type.id, title, ...more })
const addCards = (title: string, body: object = {}) =>
  send<Saved<Card>[]>('POST', `/cards/${board}/children`, { title, force_array: true, group_id: [], ...body })
const addField = async (definition: object) =>
  (
    await send<{ id: number }[]>('POST', `/projects/${project.id}/attributes`, { attributes: [definition] })
  ).at(-1)!

beforeEach(async () => {
  ada = await as('ada')
  project = await send('POST', '/projects', { title: 'Trial' })
  board = Number(project.top_level_card_id)
  status = await addContext('Status', { one_group_per_card: true })
  todo = await addGroup(status, 'To do')
  doing = await addGroup(status, 'Doing')
  done = await addGroup(status, 'Done', { card_state: 'completed' })
})

/** Numbers that are the same whenever the test runs. */
function dice(seed: number) {
  return (sides: number) => {
    seed = (seed * 48271) % 2147483647
    return seed % sides
  }
}

const idOf = async (user: string) => ((await (await as(user))('/me')).data as { id: number }).id

const everything = async () => ({
  cards: await read<Saved<Card>[]>(`/projects/${project.id}/cards?with_archived=true&per_page=1000`),
  groups: await read<Saved<CardGroup>[]>(`/cards/${board}/groups`),
})

it('keeps places dense and unique and counters right, however cards are moved', async () => {
  const labels = await addContext('Labels', { one_group_per_card: false })
  const groups = [todo, doing, done, await addGroup(labels, 'Red'), await addGroup(labels, 'Blue')]
  const ids = (await addCards('a\nb\nc\nd\ne\nf\ng\nh', { group_id: [todo.id] })).map(({ id }) => id)
  const roll = dice(7)
  for (let move = 0; move < 80; move++) {
    const card = `/cards/${ids[roll(ids.length)]}`
    const group = groups[roll(groups.length)]
    const position = roll(5)
    const moves = [
      () => send('POST', `${card}/relocate`, { position: 1 + roll(9) }),
      () => send('POST', `${card}/relocate`, { parent_id: board, group_id: [group.id], position }),
      () => send('POST', `${card}/add-to-group`, { group_id: [group.id], position: null }),
      () => send('POST', `${card}/remove-from-group-type`, { type_id: group.type_id, position: null }),
      () => send('POST', `${card}/archive`),
      () => send('DELETE', `${card}/archive`),
      () => send('PUT', card, { state: done.id }),
    ]
    await moves[roll(moves.length)]()
  }

  const { cards } = await everything()
  expect(cards.map(({ position }) => position)).toEqual(cards.map((_, index) => index))
  await expectGroupsInOrder()

  const body = { operation: 'delete', params: {}, card_ids: ids.slice(1, 5), with_archived: true }
  await send('POST', `/projects/${project.id}/batch`, body)
  await expectGroupsInOrder()
})

async function expectGroupsInOrder() {
  const { cards, groups } = await everything()
  const live = cards.filter(({ id, is_archived }) => !is_archived && id !== board)
  for (const group of groups) {
    const members = live.filter((card) => card.groups.some(({ id }) => id === group.id))
    const places = members.map((card) => card.groups.find(({ id }) => id === group.id)!.position)
    expect(places.sort()).toEqual(members.map((_, index) => index))
    expect([group.nb_cards, group.nb_finished_cards]).toEqual([
      members.length,
      members.filter(({ finished }) => finished).length,
    ])
  }
  expect(await read(`/cards/${board}`)).toMatchObject({
    nb_children: live.length,
    nb_finished_children: live.filter(({ finished }) => finished).length,
  })
}

describe('refuses, and changes nothing', () => {
  it('what makes no sense or is not allowed', async () => {
    const cost = await addField({ type: 'number', name: 'Cost' })
    const links = await addField({ type: 'relationships', name: 'Links' })
    const size = await addField({ type: 'size', name: 'Size' })
    const old = await addGroup(status, 'Old')
    await send('POST', `/cards/${board}/groups/${old.id}/archive`)
    const sized = await addGroup(status, 'Sized', { validation_rule: '{Size}!=empty' })
    const [card, archived] = await addCards('First\nSecond', { group_id: [todo.id] })
    await send('POST', `/cards/${archived.id}/archive`)
    const elsewhere = await send<Project>('POST', '/projects', { title: 'Elsewhere' })
    const before = await everything()

    const refused: [method: string, path: string, body: object, reason: RegExp][] = [
      ['PUT', `/cards/${card.id}`, { title: '  ' }, /needs a title/],
      ['PUT', `/cards/${card.id}`, { title: 'New', state: 'nonsense' }, /no such state/],
      ['POST', `/cards/${card.id}/attributes/${cost.id}`, { value: 'much' }, /number is needed/],
      [
        'PUT',
        `/projects/${project.id}/attributes/${links.id}`,
        { options: { search: '{Cost' } },
        /never ends/,
      ],
      ['POST', `/cards/${card.id}/relocate`, { parent_id: board, group_id: [old.id] }, /is archived/],
      [
        'POST',
        `/cards/${card.id}/relocate`,
        { parent_id: board, group_id: [sized.id] },
        /does not meet the rule/,
      ],
      ['POST', `/cards/${card.id}/relocate`, { parent_id: card.id, group_id: [] }, /below itself/],
      [
        'POST',
        `/cards/${board}/groups/${todo.id}/actions`,
        { action: 'send_email', options: { template: { id: 1 }, recipient: '{{Customer}}' } },
        /no e-mail address/,
      ],
      ['POST', `/cards/${card.id}/copy`, { parent_id: card.id, group_id: [] }, /below itself/],
      [
        'POST',
        `/cards/${board}/children`,
        { title: 'x', attributes: { [size.id]: 'XXL' } },
        /not among the choices/,
      ],
      ['POST', `/cards/${board}/children`, { title: ' \n ', force_array: true }, /needs a title/],
      ['POST', `/cards/${archived.id}/children`, { title: 'x' }, /is archived/],
      [
        'POST',
        `/projects/${project.id}/batch`,
        { operation: 'set_attribute', params: { attr_id: cost.id, value: 'much' } },
        /number is needed/,
      ],
      [
        'POST',
        `/projects/${project.id}/batch`,
        { operation: 'delete', params: {}, filter: '{Cost' },
        /never ends/,
      ],
      [
        'POST',
        `/cards/${elsewhere.top_level_card_id}/children`,
        { title: 'x', group_id: [todo.id] },
        /another board/,
      ],
    ]
    for (const [method, path, body, reason] of refused) {
      const { status, data } = await ada(path, { method, body })
      expect([status, (data as { error: string }).error], `${method} ${path}`).toEqual([
        400,
        expect.stringMatching(reason),
      ])
    }
    const nora = await as('nora')
    expect((await nora(`/cards/${card.id}`, { method: 'PUT', body: { title: 'Mine' } })).status).toBe(403)
    expect(await everything()).toEqual(before)
  })

  it('links to cards that are closed to the person', async () => {
    const links = await addField({ type: 'relationships', name: 'Links' })
    const [card] = await addCards('First')
    const nora = await as('nora')
    const secret = (await nora('/projects', { method: 'POST', body: { title: 'Secret' } })).data as Project
    const append = (field: { id: number }, value: number) =>
      ada(`/cards/${card.id}/attributes/${field.id}/append`, { method: 'POST', body: { value } })
    expect((await append(links, Number(secret.top_level_card_id))).status).toBe(400)
    expect((await ada(`/cards/${secret.top_level_card_id}`)).status).toBe(403)
  })

  it('a batch for an empty list of cards', async () => {
    await addCards('First\nSecond')
    await send('POST', `/projects/${project.id}/batch`, { operation: 'delete', params: {}, card_ids: [] })
    expect((await everything()).cards).toHaveLength(3)
  })
})

it('tells the others of a move, but not its writer; the end of a batch goes to both', async () => {
  await send('POST', `/projects/${project.id}/members`, { user_id: await idOf('ben') })
  const [card] = await addCards('First', { group_id: [todo.id] })
  const [writer, other] = [await join('ada', project.id), await join('ben', project.id)]
  const heard: unknown[] = []
  writer.socket.onAny((event: string) => heard.push(event))

  const told = other.next('card_relocated')
  const body = { parent_id: board, group_id: [doing.id], position: 0 }
  await send('POST', `/cards/${card.id}/relocate`, body, writer.socket.id)
  expect(await told).toEqual([card.id, doing.id, 0, [[todo.id, 0]]])

  const ends = [writer, other].map(({ next }) => next('project_batch_done'))
  const batch = { operation: 'archive', params: {}, parent_id: board }
  await send('POST', `/projects/${project.id}/batch`, batch, writer.socket.id)
  expect(await Promise.all(ends)).toEqual(Array(2).fill(['cards', 'archive', [card.id], await idOf('ada')]))
  expect(heard).toHaveLength(1)
})

it('writes down which cards were finished, however that was done', async () => {
  const [dragged, batched, marked, moved] = await addCards('a\nb\nc\nd', { group_id: [todo.id] })
  const params = { group_id: [done.id] }
  await send('POST', `/cards/${dragged.id}/relocate`, params)
  await send('POST', `/projects/${project.id}/batch`, {
    operation: 'relocate',
    params,
    card_ids: [batched.id],
  })
  await send('PUT', `/cards/${marked.id}`, { state: done.id })
  await send('POST', `/cards/${moved.id}/relocate`, { group_id: [doing.id] })
  const changes = (await read<Activity[]>(`/projects/${project.id}/activities`)).filter(
    ({ origin }) => origin,
  )
  expect(changes).toHaveLength(3)
  for (const { id } of [dragged, batched, marked]) {
    expect(changes).toContainEqual(
      expect.objectContaining({ card_id: id, origin: 'Undecided', target: 'Done' }),
    )
  }
})

it('keeps in the history of a card where it has been, whoever or whatever brought it there', async () => {
  const early = await addGroup(await addContext('Phase', { one_group_per_card: true }), 'Early')
  const options = { group: { id: early.id } }
  await send('POST', `/cards/${board}/groups/${done.id}/actions`, { action: 'append_to_group', options })
  const [{ id }] = await addCards('Lamp', { group_id: [todo.id] })
  const card_ids = [id]
  const relocate = { operation: 'relocate', params: { group_id: [doing.id] }, card_ids }
  await send('POST', `/projects/${project.id}/batch`, relocate)
  await send('PUT', `/cards/${id}`, { state: done.id })
  await send('POST', `/cards/${id}/relocate`, { group_id: [todo.id] })
  await send('POST', `/projects/${project.id}/batch`, { operation: 'copy', params: {}, card_ids })
  await send('POST', `/projects/${project.id}/copy`)

  const cards = db.cards.where(({ title }) => title === 'Lamp')
  const histories = await Promise.all(
    cards.map((card) => read<{ group: string; user: User }[]>(`/cards/${card.id}/history`)),
  )
  expect(histories.map((history) => history.map(({ group }) => group))).toEqual([
    ['To do', 'Doing', 'Done', 'Early', 'To do'],
    ['Early', 'To do'],
    ['Early', 'To do'],
    ['Early', 'To do'],
  ])
  expect(new Set(histories.flat().map(({ user }) => user.username))).toEqual(new Set(['ada']))
  const moves = (await read<Activity[]>(`/projects/${project.id}/activities`)).filter(
    ({ verb }) => verb === 'MOVE',
  )
  expect(moves).toMatchObject([{ target: { value: 'To do' } }, { target: { value: 'Doing' } }])
})

it('keeps the history of a card when the columns of single boards become those of the workspace', async () => {
  const phase = await addContext('Phase', { scope: 'card' })
  const early = await addGroup(phase, 'Early')
  const [{ id: subBoard }] = await addCards('Sub-board')
  const its = await send<CardGroup>('POST', `/cards/${subBoard}/groups`, {
    type_id: phase.id,
    title: 'Early',
  })
  const body = { title: 'Lamp', group_id: [its.id], force_array: true }
  const [{ id }] = await send<Card[]>('POST', `/cards/${subBoard}/children`, body)
  await send('PUT', `/group-types/${phase.id}`, { scope: 'project' })
  expect(await read(`/cards/${id}/history`)).toMatchObject([{ group_id: early.id, group_type_id: phase.id }])
})

it('lets nobody take cards out of a column from which their role may move none', async () => {
  const [card] = await addCards('Lamp', { group_id: [todo.id] })
  const rights = { object_type: 'card_group', object_id: doing.id, project_id: null, actions: ['MOVE_CARDS'] }
  const role = db.roles.insert({ ...db.roles.all()[0], permissions: [{ id: 1, ...rights }] } as Role)
  db.projectMembers.insert({
    project_id: Number(project.id),
    user_id: await idOf('ben'),
    email: null,
    role_id: role.id,
  })
  const ben = await as('ben')
  const moveTo = async ({ id }: CardGroup) =>
    (await ben(`/cards/${card.id}/relocate`, { method: 'POST', body: { group_id: [id], position: 0 } }))
      .status
  expect(await moveTo(doing)).toBe(403)
  await send('POST', `/cards/${card.id}/relocate`, { group_id: [doing.id] })
  expect(await moveTo(doing)).toBe(200)
})

it('gives new cards the type, state and owner that their group is set to', async () => {
  const owner = await addField({ type: 'members', name: 'Owner' })
  const bug = await send<{ id: number }>('POST', '/models', { project_id: project.id, name: 'Bug' })
  const settings = { default_card_model_id: bug.id, card_state: 'in_progress', auto_assign_user: owner.id }
  const fixing = await addGroup(status, 'Fixing', settings)
  const [card] = await addCards('Crash', { group_id: [fixing.id] })
  expect(card).toMatchObject({ model_id: bug.id, state: 'in_progress', state_alias_id: fixing.id })
  expect(card.attributes).toMatchObject([{ id: owner.id, value: [{ username: 'ada' }] }])
  expect(await read(`/cards/${card.id}/subscription`)).toMatchObject({ card_id: card.id })
})

it('forgets a deleted type wherever it was the default', async () => {
  const { id } = await send<{ id: number }>('POST', '/models', { project_id: project.id, name: 'Bug' })
  await send('PUT', `/projects/${project.id}`, { default_child_card_model_id: id })
  await send('DELETE', `/projects/${project.id}/models/${id}`)
  const none = { default_child_card_model_id: null }
  expect(await read(`/projects/${project.id}`)).toMatchObject({ ...none, top_level_card: none })
})

it('runs the automations of a group on cards that come in', async () => {
  const due = await addField({ type: 'date', name: 'Due' })
  await addField({ type: 'members', name: 'Owner' })
  const labels = await addContext('Labels', {})
  const urgent = await addGroup(labels, 'Urgent')
  const automate = (action: string, options: object) =>
    send('POST', `/cards/${board}/groups/${doing.id}/actions`, { action, options })
  await automate('set_attribute', { attr: { name: 'Due', type: 'date', value: '+0d' } })
  await automate('append_to_group', { group: { id: urgent.id } })
  // Ben is no member.
  for (const value of ['@me', await idOf('ben')])
    await automate('set_attribute', { attr: { name: 'Owner', type: 'members', value } })
  const [card] = await addCards('First', { group_id: [todo.id] })
  const moved = await send<Card>('POST', `/cards/${card.id}/relocate`, {
    parent_id: board,
    group_id: [doing.id],
  })
  expect(moved.groups.map(({ id }) => id)).toEqual([doing.id, urgent.id])
  expect(await read(`/projects/${project.id}/cards?only_ids=true&filter=${query('{Due}=today()')}`)).toEqual([
    card.id,
  ])
  expect(moved.attributes).toMatchObject([{ id: due.id }, { value: [{ username: 'ada' }] }])
})

it('sets a date by an automation as by hand: behind a mirror, and with its reminder', async () => {
  vi.useFakeTimers({ now: new Date('2026-12-29T12:00:00Z'), toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const due = await addField({ type: 'date', name: 'Due' })
  const options = { attr: { name: 'Due', type: 'date', value: '+2m' } }
  await send('POST', `/cards/${board}/groups/${doing.id}/actions`, { action: 'set_attribute', options })
  const [{ id }] = await addCards('First')
  await send('POST', `/cards/${id}/attributes/${due.id}`, { value: '2027-02-27' })
  const reminder = { reminding_date: '2027-02-26 09:00:00', targets: ['creator'], attribute_id: due.id }
  await send('POST', `/cards/${id}/reminders`, reminder)
  await send('POST', `/cards/${board}/children`, { link_to: id, group_id: [doing.id] })
  expect(await read(`/cards/${id}`)).toMatchObject({ attributes: [{ value: { end: '2027-02-28' } }] })
  expect(await read(`/cards/${id}/reminders`)).toMatchObject([{ reminding_date: '2027-02-27 09:00:00' }])
})

it('leaves a card where it was dropped when automations go in a circle', async () => {
  const phases = await addContext('Phase', { one_group_per_card: true })
  const early = await addGroup(phases, 'Early')
  const sendOn = (from: CardGroup, { id }: CardGroup) =>
    send('POST', `/cards/${board}/groups/${from.id}/actions`, {
      action: 'append_to_group',
      options: { group: { id } },
    })
  await sendOn(doing, early)
  await sendOn(early, todo)
  const [card] = await addCards('First', { group_id: [doing.id] })
  expect(card.groups.map(({ id }) => id)).toEqual([doing.id, early.id])
  await expect(sendOn(doing, todo)).rejects.toThrow()
})

it('mirrors show another card, hand writes on to it, and tell when it is gone', async () => {
  const [source] = await addCards('Source')
  const link = (own: boolean) =>
    send<Saved<Card>>('POST', `/cards/${board}/children`, {
      link_to: source.id,
      link_has_own_attributes: own,
    })
  const [mirror, linked] = [await link(false), await link(true)]
  await send('PUT', `/cards/${mirror.id}`, { title: 'Renamed', state: 'completed' })
  expect(await read(`/cards/${source.id}`)).toMatchObject({ title: 'Renamed', finished: true })
  expect(await read(`/cards/${linked.id}`)).toMatchObject({ title: 'Renamed', finished: false })
  expect(await read(`/cards/${board}`)).toMatchObject({ nb_finished_children: 2 })

  const { id: attr_id } = await addField({ type: 'number', name: 'Cost' })
  const batch = { operation: 'set_attribute', params: { attr_id, value: 77 }, card_ids: [mirror.id] }
  await send('POST', `/projects/${project.id}/batch`, batch)
  expect(await read(`/cards/${source.id}`)).toMatchObject({ attributes: [{ id: attr_id, value: 77 }] })

  await send('DELETE', `/cards/${source.id}`)
  expect(await read(`/cards/${mirror.id}`)).toMatchObject({ title: 'Renamed', broken_link: true, link: null })
})

it('takes a card with all below it, and its columns, to another workspace and back', async () => {
  const [card] = await addCards('Board', { group_id: [todo.id] })
  const [below] = await send<Saved<Card>[]>('POST', `/cards/${card.id}/children`, {
    title: 'Below',
    group_id: [doing.id],
    force_array: true,
  })
  const target = await send<Project>('POST', '/projects', { title: 'Target' })
  const body = { parent_id: target.top_level_card_id, group_id: [] }
  const moved = await send<Card>('POST', `/cards/${card.id}/relocate`, body)
  expect(moved).toMatchObject({ project_id: target.id, ref: 1, groups: [], nb_children: 1 })
  expect(await read(`/cards/${below.id}`)).toMatchObject({
    project_id: target.id,
    ref: 2,
    parent_id: card.id,
  })
  expect((await everything()).cards.map(({ id }) => id)).toEqual([board])
  const [{ id }] = (await read<Card>(`/cards/${below.id}`)).groups
  expect(await read(`/cards/${below.id}/history`)).toMatchObject([{ group_id: id }])
  const columns = await read<CardGroup[]>(`/cards/${card.id}/groups`)
  expect(columns.map(({ title, nb_cards }) => [title, nb_cards])).toEqual([
    ['To do', 0],
    ['Doing', 1],
    ['Done', 0],
  ])
  await send('POST', `/cards/${card.id}/relocate`, { parent_id: board, group_id: [] })
  expect(await read(`/cards/${below.id}`)).toMatchObject({ groups: [{ id: doing.id }] })
})

it('keeps what a card holds through a workspace that lacks its type, fields and groups', async () => {
  const price = await addField({ type: 'number', name: 'Price' })
  const labels = await addContext('Labels', {})
  const [press, urgent] = [await addGroup(labels, 'Press'), await addGroup(labels, 'Urgent')]
  const bug = await send<{ id: number }>('POST', '/models', {
    project_id: project.id,
    name: 'Bug',
    attributes: [{ type: 'text', name: 'Steps' }],
  })
  const [card] = await addCards('Lamp', { model_id: bug.id, group_id: [doing.id, press.id, urgent.id] })
  await send('POST', `/cards/${card.id}/attributes/${price.id}`, { value: 5 })
  await send('POST', `/cards/${card.id}/attributes/Steps`, { value: 'Switch on' })
  const target = await send<Project>('POST', '/projects', { title: 'Target' })
  const moveTo = async (parent_id: unknown) => {
    const body = { parent_id, group_id: [] }
    const { model_id, attributes, groups } = await send<Card>('POST', `/cards/${card.id}/relocate`, body)
    return [model_id, ...attributes.map(({ value }) => value), ...groups.map(({ title }) => title)]
  }
  expect(await moveTo(target.top_level_card_id)).toEqual([null])
  expect(await moveTo(board)).toEqual([bug.id, 5, 'Switch on', 'Doing', 'Press', 'Urgent'])
  await send('POST', `/cards/${card.id}/remove-from-group`, { group_id: [press.id] })
  await moveTo(target.top_level_card_id)
  expect(await moveTo(board)).toEqual([bug.id, 5, 'Switch on', 'Doing', 'Urgent'])
})

it('copies what a card holds, but not the votes for it', async () => {
  const [price, idea] = [
    await addField({ type: 'number', name: 'Price' }),
    await addField({ type: 'likes', name: 'Good idea?' }),
  ]
  const [card] = await addCards('Lamp')
  await send('POST', `/cards/${card.id}/attributes/${price.id}`, { value: 5 })
  await send('POST', `/cards/${card.id}/attributes/${idea.id}`, { value: 1 })
  const copy = await send<Card>('POST', `/cards/${card.id}/copy`, { parent_id: board, group_id: [] })
  expect(copy.attributes.map(({ name }) => name)).toEqual(['Price'])
  await send('POST', `/cards/${board}/copy`)
  const copies = db.cards.where(({ title, project_id }) => title === 'Lamp' && project_id !== project.id)
  expect(copies.map(({ attributes }) => attributes.length)).toEqual([1, 1])
})

it('gives copies of a card fields of their own, so that the original keeps what is deleted there', async () => {
  const [card] = await addCards('Lamp')
  const own = { attributes: ['text', 'group_type'].map((type) => ({ name: type, type })) }
  const [note, label] = await send<Attribute[]>('PUT', `/cards/${card.id}/self-attributes`, own)
  await send('POST', `/cards/${card.id}/attributes/${note.id}`, { value: 'Handle with care' })
  const group = await send<CardGroup>('POST', `/cards/${board}/groups`, {
    type_id: label.group_type_id,
    title: 'Glass',
  })
  await send('POST', `/cards/${card.id}/add-to-group`, { group_id: group.id })
  const before = await read<Card>(`/cards/${card.id}`)
  await send('POST', `/cards/${card.id}/copy`, { parent_id: board, group_id: [] })
  await send('POST', `/cards/${board}/copy`)
  const copies = db.cards.where(({ id, title }) => title === 'Lamp' && id !== card.id)
  expect(copies.map(({ attributes }) => attributes[0].value)).toEqual(Array(3).fill('Handle with care'))
  for (const { id } of copies) await send('PUT', `/cards/${id}/self-attributes`, { attributes: [] })
  expect(await read(`/cards/${card.id}`)).toEqual(before)
})

it('makes a board of the card that somebody opens as one, unless it is archived', async () => {
  const [opened, archived] = await addCards('Opened\nArchived')
  await send('POST', `/cards/${archived.id}/archive`)
  const isBoard = async ({ ref }: Card) =>
    (await read<BoardPayload>(`/projects/${project.id}/board?ref=${ref}`)).board!.board_created
  expect([await isBoard(opened), await isBoard(archived)]).toEqual([true, false])
})

it('copies each card of a batch once, with what is below it', async () => {
  const [box] = await addCards('Box\nAlone')
  const [lid] = await send<Saved<Card>[]>('POST', `/cards/${box.id}/children`, {
    title: 'Lid\nBottom',
    force_array: true,
  })
  const copy = (card_ids: number[]) =>
    send('POST', `/projects/${project.id}/batch`, { operation: 'copy', params: {}, card_ids })
  const titles = async () => (await everything()).cards.map(({ title }) => title).slice(5)
  await copy([lid.id, box.id])
  expect(await titles()).toEqual(['Box', 'Lid', 'Bottom'])
  await copy([lid.id])
  expect(await titles()).toEqual(['Box', 'Lid', 'Bottom', 'Lid'])
})

it('copies a workspace with automations of its own', async () => {
  const later = await addGroup(await addContext('When', {}), 'Later')
  const template = await send<{ id: number }>('POST', `/projects/${project.id}/email-templates`, {
    name: 'News',
    subject: '{{title}}',
  })
  const automate = (action: string, options: object) =>
    send('POST', `/cards/${board}/groups/${doing.id}/actions`, { action, options })
  await automate('append_to_group', { group: { id: later.id } })
  await automate('send_email', { template: { id: template.id }, recipient: 'ben@example.com' })
  const copy = await send<Card>('POST', `/cards/${board}/copy`)
  const groups = await read<Saved<CardGroup>[]>(`/cards/${copy.id}/groups`)
  const groupNamed = (name: string) => groups.find(({ title }) => title === name)!.id
  const [card] = await send<Card[]>('POST', `/cards/${copy.id}/children`, {
    title: 'First',
    group_id: [groupNamed('Doing')],
    force_array: true,
  })
  expect(card.groups.map(({ id }) => id)).toEqual([groupNamed('Doing'), groupNamed('Later')])
  expect(db.sentEmails.all()).toMatchObject([{ project_id: copy.project_id, subject: 'First' }])
})

it('finds, computes and sets the same after a field or a column got another name', async () => {
  const cost = await addField({ type: 'number', name: 'Cost' })
  const route = await addField({ type: 'choice', name: 'Route', options: { items: ['By ship', 'By air'] } })
  const gross = await addField({ type: 'formula', name: 'Gross', options: { query: '{Cost} * 2' } })
  const setRoute = { attr: { name: 'Route', type: 'choice', value: 'By ship' } }
  await send('POST', `/cards/${board}/groups/${doing.id}/actions`, {
    action: 'set_attribute',
    options: setRoute,
  })
  const filters = ['{Cost}=5', '{Route}="By ship"', '#{Status}:{Doing}']
  const widgets = [{ chart: 'query', options: { query: 'query({Cost}=5, sum({Gross}))' } }]
  const views = await Promise.all(
    filters.map((filter) =>
      send<View>('POST', '/views', {
        name: filter,
        project_id: project.id,
        filter,
        mode_options: { widgets },
      }),
    ),
  )
  const [first] = await addCards('First', { group_id: [doing.id] })
  await send('POST', `/cards/${first.id}/attributes/${cost.id}`, { value: 5 })

  const fields = [{ ...cost, name: 'Budget' }, { ...route, name: 'Way' }, gross]
  await send('PUT', `/projects/${project.id}/attributes`, { attributes: fields })
  await send('PUT', `/cards/${board}/groups/${doing.id}`, { title: 'Under way' })
  const [second] = await addCards('Second', { group_id: [doing.id] })
  await send('POST', `/cards/${second.id}/attributes/${cost.id}`, { value: 5 })

  const valueOf = async (name: string) =>
    (await read<Card>(`/cards/${second.id}`)).attributes.find((held) => held.name === name)?.value
  expect.soft(await valueOf('Way'), 'an automation').toEqual([['By ship', 'By ship']])
  expect.soft(await valueOf('Gross'), 'a formula').toBe(10)
  for (const { id, name } of views) {
    const { filter, mode_options } = await read<View>(`/views/${id}`)
    const found = `/projects/${project.id}/cards?only_ids=true&filter=${query(filter!)}`
    expect.soft(await read(found), `the filter ${name}`).toEqual([first.id, second.id])
    const [{ options }] = mode_options.widgets as typeof widgets
    const sum = await read(`/projects/${project.id}/query?q=${query(options.query)}`)
    expect.soft(sum, 'a dashboard').toEqual({ result: 20 })
  }
})

it.each<[how: string, saves: [cost: string, price: string][]]>([
  ['exchanged', [['Price', 'Cost']]],
  ['handed on', [['Planned', 'Cost']]],
  [
    'given twice and taken back',
    [
      ['Price', 'Price'],
      ['Cost', 'Price'],
    ],
  ],
  [
    'a built-in one and taken back',
    [
      ['Title', 'Price'],
      ['Cost', 'Price'],
    ],
  ],
])('finds and computes the same after the name of a field was %s', async (_how, saves) => {
  const cost = await addField({ type: 'number', name: 'Cost' })
  const price = await addField({ type: 'number', name: 'Price' })
  const gross = await addField({ type: 'formula', name: 'Gross', options: { query: '{Cost} * 2' } })
  const [{ id }] = await addCards('Lamp')
  await send('POST', `/cards/${id}/attributes/${cost.id}`, { value: 5 })
  const view = await send<View>('POST', '/views', {
    name: 'Dear',
    project_id: project.id,
    filter: '{Cost}=5',
  })
  for (const [first, second] of saves) {
    const { attributes } = await read<Project>(`/projects/${project.id}`)
    const formula = attributes.find((field) => field.id === gross.id)
    const fields = [{ ...cost, name: first }, { ...price, name: second }, formula]
    await send('PUT', `/projects/${project.id}/attributes`, { attributes: fields })
  }
  const { attributes } = await read<Card>(`/cards/${id}`)
  expect(attributes.find(({ name }) => name === 'Gross')?.value).toBe(10)
  const { filter } = await read<View>(`/views/${view.id}`)
  expect(await read(`/projects/${project.id}/cards?only_ids=true&filter=${query(filter!)}`)).toEqual([id])
})

it('finds the cards of a column again that was called like another one for a while', async () => {
  const filter = '#{Status}:{Doing}'
  const view = await send<View>('POST', '/views', { name: 'Busy', project_id: project.id, filter })
  for (const title of ['Done', 'Doing']) await send('PUT', `/cards/${board}/groups/${doing.id}`, { title })
  expect(await read(`/views/${view.id}`)).toMatchObject({ filter })
})

it('leaves the formula of a shared type alone while another workspace has the field that it names', async () => {
  const gross = { name: 'Gross', type: 'formula', options: { query: '{Cost} * 2' } }
  const model = await send<CardModel>('POST', '/models', {
    name: 'Lamp',
    project_id: project.id,
    attributes: [gross],
  })
  const cost = await addField({ type: 'number', name: 'Cost' })
  const [{ id }] = await addCards('First', { model_id: model.id })
  await send('POST', `/cards/${id}/attributes/${cost.id}`, { value: 5 })
  db.models.need(model.id).is_project_specific = false
  const copy = await send<Project>('POST', `/projects/${project.id}/copy`)
  const [its] = db.projects.need(copy.id).attributes
  await send('PUT', `/projects/${copy.id}/attributes/${its.id}`, { name: 'Budget' })
  const { attributes } = await read<Card>(`/cards/${id}`)
  expect(attributes.find(({ name }) => name === 'Gross')?.value).toBe(10)
})

it('leaves cards as they are when the choices of their field are replaced', async () => {
  const route = await addField({ type: 'choice', name: 'Route', options: { items: ['By ship', 'By rail'] } })
  const [{ id }] = await addCards('Lamps')
  await send('POST', `/cards/${id}/attributes/${route.id}`, { value: 'By rail' })
  const items = ['By ship', 'By drone']
  await send('PUT', `/projects/${project.id}/attributes/${route.id}`, { options: { items } })
  const { attributes } = await read<Card>(`/cards/${id}`)
  expect(attributes).toMatchObject([{ name: 'Route', value: [['By rail', 'By rail']] }])
})

it('follows the fields of a renamed card type, though another type has one of the same name', async () => {
  const gross = { name: 'Gross', type: 'formula', options: { query: '{Price} * 2' } }
  const attributes = [{ name: 'Price', type: 'number' }, gross]
  const [lamp, chair] = await Promise.all(
    ['Lamp', 'Chair'].map((name) =>
      send<CardModel>('POST', '/models', { name, project_id: project.id, attributes }),
    ),
  )
  const cards = await Promise.all(
    [lamp, chair].map(async (model) => {
      const [{ id }] = await addCards(model.name, { model_id: model.id })
      await send('POST', `/cards/${id}/attributes/${model.attributes[0].id}`, { value: 5 })
      return id
    }),
  )
  const mode_options = { visible_attributes: ['Price'] }
  const made = { name: 'Lamps', project_id: project.id, filter: 'type=Lamp', mode_options }
  const { id } = await send<{ id: number }>('POST', '/views', made)
  const [price, formula] = lamp.attributes
  await send('PUT', `/models/${lamp.id}`, {
    name: 'Light',
    attributes: [{ ...price, name: 'Net' }, formula],
  })
  const view = await read<View>(`/views/${id}`)
  expect(view.mode_options).toEqual(mode_options)
  expect(await read(`/projects/${project.id}/cards?only_ids=true&filter=${query(view.filter!)}`)).toEqual([
    cards[0],
  ])
  for (const card of cards) {
    const { attributes } = await read<Card>(`/cards/${card}`)
    expect(attributes.find(({ name }) => name === 'Gross')?.value).toBe(10)
  }
})

describe('a field value', () => {
  it.each<[type: string, sent: unknown, answered: unknown, options?: object]>([
    ['number', '12.5', 12.5],
    ['time', '1:30', '1:30'],
    ['date', { start: null, end: '2024-03-07' }, { start: null, end: '2024-03-07' }],
    ['url', 'Our site https://example.com', ['Our site', 'https://example.com']],
    ['choice', 'Blue', [['Blue', 'Blue']], { items: ['Red', 'Blue'] }],
    [
      'choice',
      ['Red', 'Blue'],
      [
        ['Red', 'Red'],
        ['Blue', 'Blue'],
      ],
      { items: ['Red', 'Blue'], multi: true },
    ],
    ['members', 1, [expect.objectContaining({ id: 1, username: 'ada' })]],
    ['labels', ['Hot', '#f00'], [['Hot', '#f00']]],
    ['likes', -1, expect.objectContaining({ total: 1, points: -1 })],
  ])('of type %s is answered in its own form', async (type, value, answered, options = {}) => {
    const field = await addField({ type, name: 'Field', options })
    const [card] = await addCards('First')
    const entry = await send<FieldValue>('POST', `/cards/${card.id}/attributes/${field.id}`, { value })
    expect(entry).toEqual({ id: field.id, name: 'Field', type, value: answered })
    await send('DELETE', `/cards/${card.id}/attributes/Field`)
    expect(await read(`/cards/${card.id}`)).toMatchObject({ attributes: [] })
  })

  it('of a list type takes and loses single items', async () => {
    const field = await addField({ type: 'indicators', name: 'Signs' })
    const [card] = await addCards('First')
    const path = `/cards/${card.id}/attributes/${field.id}`
    await send('POST', `${path}/append`, { value: ['bug', null] })
    await send('POST', `${path}/append`, { value: ['star', null] })
    const recoloured = await send('POST', `${path}/append`, { value: ['bug', '#f00'] })
    expect(recoloured).toMatchObject({
      value: [
        ['bug', '#f00'],
        ['star', null],
      ],
    })
    expect(await send('POST', `${path}/pop`, { value: 'bug' })).toMatchObject({ value: [['star', null]] })
  })
})

it('outlines a workspace with or without the cards that have none below them', async () => {
  const [box] = await addCards('Box\nAlone')
  await send('POST', `/cards/${box.id}/children`, { title: 'Lid' })
  const outline = (leaves: boolean) =>
    read(`/cards/${board}/hierarchy?with_leaves=${leaves}&from_current=true`)
  expect(await outline(true)).toMatchObject({
    children: [{ children: [{ text: 'Lid' }] }, { text: 'Alone' }],
  })
  expect(await outline(false)).toEqual({ children: [{ id: box.id, text: 'Box', type: 'card' }] })
})

it("feeds a calendar with all of a board's dates, or with those of one field", async () => {
  const [card] = await addCards('Launch')
  const fields = [
    await addField({ type: 'date', name: 'Print' }),
    await addField({ type: 'date', name: 'Ship' }),
  ]
  for (const { id } of fields)
    await send('POST', `/cards/${card.id}/attributes/${id}`, { value: '2027-03-01' })
  const events = async (params: string) => {
    const feed = await fetch(await read<string>(`/cards/${board}/calendar/url${params}`))
    return (await feed.text()).match(/BEGIN:VEVENT/g)?.length
  }
  expect([await events(''), await events(`?attr_id=${fields[0].id}`)]).toEqual([2, 1])
})

it('shows nobody what they may not open: neither by a calendar address nor through a link', async () => {
  const ben = await as('ben')
  await send('POST', `/projects/${project.id}/invites`, { email_or_usernames: ['ben'] })
  const price = await addField({ type: 'number', name: 'Price' })
  const [secret] = await addCards('Secret')
  await send('POST', `/cards/${secret.id}/attributes/${price.id}`, { value: 5 })
  const shown = await send<Project>('POST', '/projects', { title: 'Shown' })
  await send('POST', `/projects/${shown.id}/invites`, { email_or_usernames: ['ben'] })
  const link = await send<Card>('POST', `/cards/${shown.top_level_card_id}/children`, { link_to: secret.id })
  const url = (await ben(`/cards/${board}/calendar/url`)).data as string
  const seen = async () => [
    (await fetch(url)).status,
    ((await ben(`/cards/${link.id}`)).data as Card).attributes.map(({ value }) => value),
    (await ben(`/cards/${link.id}/attributes/${price.id}/value`)).data,
    (await ben(`/projects/${shown.id}/cards?only_ids=true&filter=${query('{Price}=5')}`)).data,
    (await ben(`/projects/${shown.id}/query?q=${query('sum({Price})')}`)).data,
  ]
  expect(await seen()).toEqual([200, [5], 5, [link.id], { result: 5 }])
  const members = await read<ProjectMember[]>(`/projects/${project.id}/members`)
  const { id } = members.find(({ user }) => user?.username === 'ben')!
  await send('DELETE', `/projects/${project.id}/members/${id}`)
  expect(await seen()).toEqual([404, [], null, [], { result: 0 }])
})
