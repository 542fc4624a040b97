/*
 * Tests workspaces through the routes and sockets of a test server, and looks into `db` where the
 * answers don't show enough. Requests are sent under sample accounts, mostly as ada. Long tasks
 * run as jobs: `/test/jobs` sets the poll at which they end and whether they fail, and a request
 * to `/async/` polls them. Tests about events collect these from a socket, then wait for an
 * acknowledged message before they compare.
 */
import { expect, test } from 'vitest'
import type {
  Attribute,
  BoardPayload,
  Card,
  CardGroup,
  CardGroupType,
  CardModel,
  Project,
  ProjectMember,
  ProjectTask,
} from '../../src/services/records.ts'
import { baseFields } from '../cards/rules/fields.ts'
import { db } from '../db.ts'
import { as, join, post } from '../testServer.ts'

test('a view takes the place of the one it is dropped on', async () => {
  const ada = await as('ada')
  const write = async (path: string, body: object) => (await ada(path, { method: 'POST', body })).data
  const ids: Record<string, number> = {}
  for (const name of ['A', 'B', 'C', 'D']) {
    ids[name] = ((await write('/views', { name, project_id: 1, mode: 'list' })) as { id: number }).id
  }
  // Views that the workspace had before are filtered out, so the text holds just the four made
  // here.
  const order = async () => {
    const { views } = (await ada('/projects/1/board')).data as { views: { name: string; position: number }[] }
    return views
      .filter(({ name }) => name in ids)
      .sort((a, b) => a.position - b.position)
      .map(({ name }) => name)
      .join('')
  }
  // Each move starts from the result of the one before, the first from ABCD. Moved towards the
  // end, B lands behind D; moved towards the start, D lands before A. A view dropped on itself
  // stays, and null puts it last.
  for (const [moved, target, result] of [
    ['B', 'D', 'ACDB'],
    ['D', 'A', 'DACB'],
    ['C', 'C', 'DACB'],
    ['D', null, 'ACBD'],
  ] as const) {
    // `&&` lets null through as null; only a name is turned into an id.
    await write(`/views/${ids[moved]}/reorder`, { before_view_id: target && ids[target] })
    expect(await order(), `${moved} onto ${target}`).toBe(result)
  }
})

test('somebody invited to a personal workspace can work there, and is locked out again when removed', async () => {
  const [ada, jonas] = [await as('ada'), await as('jonas')]
  const { data } = await ada('/projects', { method: 'POST', body: { title: 'Garden' } })
  const { id, top_level_card_id } = data as { id: number; top_level_card_id: number }
  // The same request is the probe throughout: refused before the invitation, accepted after it,
  // refused again after the removal.
  const addCard = () =>
    jonas(`/cards/${top_level_card_id}/children`, {
      method: 'POST',
      body: { title: 'Dig', force_array: true },
    })
  expect((await addCard()).status).toBe(403)

  const invited = await ada(`/projects/${id}/invites`, {
    method: 'POST',
    body: { email_or_usernames: 'jonas' },
  })
  expect((await addCard()).status).toBe(200)

  // The socket joins while jonas is a member, so he is in the room when the removal comes.
  const { socket } = await join('jonas', id)
  const heard: string[] = []
  socket.onAny((event: string) => heard.push(event))
  const [member] = invited.data as { id: number }[]
  await ada(`/projects/${id}/members/${member.id}`, { method: 'DELETE' })
  expect((await addCard()).status).toBe(403)
  // A change after the removal, whose event must no longer reach him.
  await ada(`/cards/${top_level_card_id}`, { method: 'PUT', body: { title: 'Secret garden' } })
  // Answers come after the events that were sent before them.
  await socket.emitWithAck('get')
  // Removal also sends `project_updated` to the room, after telling the person. That it is missing
  // here shows that the socket had left by then.
  expect(heard).toEqual(['leave_project'])
})

test('a colleague hears of a view only while it is shared', async () => {
  const ada = await as('ada')
  const { socket } = await join('ben', 1)
  const heard: string[] = []
  // The formulas of the sample may still be being computed.
  socket.onAny((event: string) => event.includes(':view_') && heard.push(event.replace(/.*:/, '')))
  // Nothing is said of sharing, so ben must not hear of the new view.
  const created = await ada('/views', { method: 'POST', body: { name: 'Mine', project_id: 1 } })
  // Sharing looks to ben like an update and the end of sharing like a deletion. The new name comes
  // when the view is private again, so there is no third event.
  for (const body of [{ public: true }, { public: false }, { name: 'Still mine' }]) {
    await ada(`/views/${(created.data as { id: number }).id}`, { method: 'PUT', body })
  }
  await socket.emitWithAck('get')
  expect(heard).toEqual(['view_updated', 'view_deleted'])
})

test('the view of a form goes by its name and leaves with it, also where that was done', async () => {
  const ada = await as('ada')
  const { socket } = await join('ada', 'support-desk')
  const heard: string[] = []
  socket.onAny((event: string) => event.includes(':view_') && heard.push(event.replace(/.*:/, '')))
  const { id, project_id } = db.requestForms.first(({ slug }) => slug === 'bug-report')!
  const path = `/projects/${project_id}/request-forms/${id}`
  // The `sid` is that of the listening socket itself. What was asked for is a change of the form,
  // so the sender has to hear of the view that changes with it.
  await ada(path, { method: 'PUT', body: { name: 'Faults' }, sid: socket.id })
  await ada(path, { method: 'DELETE', sid: socket.id })
  await socket.emitWithAck('get')
  expect(heard).toEqual(['view_updated', 'view_deleted'])
})

test('a workspace keeps its former owner when the move fails', async () => {
  const ada = await as('ada')
  const owner = async () =>
    (await ada('/projects/1')).data as { owner: { type: string }; status: string | null }
  const move = async () => {
    // Without an organisation and a team, the workspace goes to ada herself, so the type of its
    // owner becomes `user`.
    const body = { org_id: null, team_id: null }
    const { data } = await ada('/projects/1/relocate-to-other-org', { method: 'POST', body })
    const { async_id } = data as { async_id: number }
    // The job ends only when it is polled below, so the state in between can be seen here.
    expect((await owner()).status).toBe('moving')
    return (await ada(`/async/${async_id}`)).data
  }
  await post('/test/jobs', { endsAtPoll: 1, fails: true })
  expect(await move()).toMatchObject({ done: true, failed: true })
  // After the failure the status has to be cleared too, or the workspace would seem to be moving
  // for good.
  expect(await owner()).toMatchObject({ owner: { type: 'org' }, status: null })

  // Only `fails` is sent; the job is still expected to be done at its first poll.
  await post('/test/jobs', { fails: false })
  expect(await move()).toMatchObject({ done: true, failed: false })
  expect(await owner()).toMatchObject({ owner: { type: 'user' }, status: null })
})

/** As ada; what is refused fails the test. */
async function send<Answer>(method: string, path: string, body?: object): Promise<Answer> {
  const { status, data } = await (await as('ada'))(path, { method, body })
  expect(status, `${method} ${path}: ${JSON.stringify(data)}`).toBe(200)
  return data as Answer
}
/**
 * The answer is a list of fields, with the new one at its end.
 */
const addOrgField = async (name: string, type: string) => {
  const body = { org_id: 1, attributes: [{ name, type }] }
  return (await send<Attribute[]>('POST', '/organizations/attributes', body)).at(-1)!
}

test('a workspace that moves takes along what others share with it, and names its new owner', async () => {
  // Cards are described by names and not by ids: the move may give new ids to types, fields and
  // groups, but what people read has to stay the same.
  const cards = async () =>
    (await send<Card[]>('GET', '/projects/1/cards')).map(({ title, model_id, attributes, groups }) => ({
      title,
      type: db.models.get(model_id)?.name,
      values: attributes.map(({ name, value }) => [name, value]),
      groups: groups.map((group) => [db.groupTypes.get(group.type_id)?.name, group.title]),
    }))
  // The card gets a value in a field of the organisation and a place in a group of the
  // organisation, two things that the workspace doesn't own.
  const centre = await addOrgField('Cost centre', 'text')
  const { id } = db.cards.first(({ project_id, parent_id }) => project_id === 1 && parent_id !== null)!
  await send('POST', `/cards/${id}/attributes/${centre.id}`, { value: 'Shop' })
  const later = db.groups.first(({ title, scope }) => title === 'Later' && scope === 'org')!
  await send('POST', `/cards/${id}/relocate`, { group_id: [later.id] })
  const before = await cards()
  // Noted before the move, as these models are emptied after it.
  const shared = db.models.where((model) => !model.is_project_specific && model.used_by.includes(1))
  // Without a shared model, the comparison after the move would prove nothing.
  expect(shared).not.toEqual([])

  await post('/test/jobs', { endsAtPoll: 1 })
  const moveTo = async (org_id: number | null) => {
    const target = { org_id, team_id: null }
    const job = await send<{ async_id: number }>('POST', '/projects/1/relocate-to-other-org', target)
    await send('GET', `/async/${job.async_id}`)
  }
  const members = async () =>
    (await send<ProjectMember[]>('GET', '/projects/1/members')).map(({ user }) => user?.username)
  // Farid is left without a role on purpose, to see which one the move gives him.
  const farid = db.users.first(({ username }) => username === 'farid')!
  db.projectMembers.first(({ project_id, user_id }) => project_id === 1 && user_id === farid.id)!.role_id =
    null
  await moveTo(null)
  // The shared originals lose their fields. If the moved workspace still used them, its cards
  // would now differ from `before`.
  for (const model of shared) await send('PUT', `/models/${model.id}`, { attributes: [] })
  expect(await cards()).toEqual(before)
  const { created_by } = await send<Project>('GET', '/projects/1')
  expect(created_by.username).toBe('ada')
  // As the owner of the workspace, ada is no longer listed among its members.
  expect(await members()).not.toContain('ada')
  const roles = (await send<ProjectMember[]>('GET', '/projects/1/members')).map(({ user, role }) => [
    user?.username,
    role?.name,
  ])
  // Kim was one already. Mo's role stays behind, and Farid had none.
  expect(roles.filter(([, role]) => role === 'Observer').map(([name]) => name)).toEqual([
    'farid',
    'kim',
    'mo',
  ])
  const stays = await send<{ group_id: number }[]>('GET', `/cards/${id}/history`)
  // The last stay in the history must name a group that the card is in now, so both need the same
  // new id.
  expect(db.cards.need(id).groups.map((group) => group.id)).toContain(stays.at(-1)!.group_id)

  // Back to the organisation, where ada is listed as a member again.
  await moveTo(1)
  expect(await members()).toContain('ada')
  const names = baseFields(db.projects.need(1)).map(({ name }) => name)
  // The workspace brings back its copies of fields that the organisation still has. A set drops
  // repeated names, so the two lists are equal only if no name comes twice.
  expect(names).toEqual([...new Set(names)])
})

test.each(['a shared card type', 'the organisation'])(
  'the choices that %s has are there in later workspaces, also after the first one was deleted',
  async (owner) => {
    const create = () => send<Project>('POST', '/organizations/1/projects', { title: 'Trial' })
    const first = await create()
    // For the organisation the model gets no fields, so `model.attributes[0]` is undefined below
    // and the field is made in the organisation.
    const attributes = owner === 'the organisation' ? [] : [{ name: 'Priority', type: 'group_type' }]
    const model = await send<CardModel>('POST', '/models', { name: 'Lamp', project_id: first.id, attributes })
    const { group_type_id: type_id } = model.attributes[0] ?? (await addOrgField('Priority', 'group_type'))
    // The choice is made through the top card of one workspace, though its context serves others
    // too.
    const addChoice = ({ top_level_card_id }: Project, title: string) =>
      send<CardGroup>('POST', `/cards/${top_level_card_id}/groups`, { type_id, title })
    const high = await addChoice(first, 'High')
    // Shared after the first choice was made, which must then be there for later workspaces as
    // well.
    await send('PUT', `/models/${model.id}/share`)

    const later = await create()
    await send('PUT', `/projects/${later.id}/models`, { model_id: model.id })
    // The second workspace takes the model while the first still exists. Then the one through
    // which High was made goes, and High has to outlive it.
    await send('DELETE', `/projects/${first.id}`)
    const low = await addChoice(later, 'Low')
    const [card] = await send<Card[]>('POST', `/cards/${later.top_level_card_id}/children`, {
      title: 'First',
      model_id: model.id,
      group_id: [high.id, low.id],
      force_array: true,
    })
    // One choice from before the deletion and one from after it, both usable on the same card.
    expect(card.groups.map(({ title }) => title)).toEqual(['High', 'Low'])
  },
)

test.each([
  ['starts from a template', true, '/projects'],
  ['is saved as a template', false, '/organizations/1/templates'],
])('what %s has schedules, but no people or archived cards', async (_how, isTemplate, path) => {
  // Both cases copy workspace 1; the flag decides whether it counts as a template itself.
  const source = db.projects.need(1)
  source.is_template = isTemplate
  // Two cards directly below the top one: the first is archived, the second will link to it.
  const [archived, open] = db.cards.where(({ parent_id }) => parent_id === source.top_level_card_id)
  await send('POST', `/cards/${archived.id}/archive`)
  const links = source.attributes.find(({ type }) => type === 'relationships')!
  // The link is the card's only value and names a card that isn't copied, so the copy is expected
  // to have no values at all.
  open.attributes = [{ id: links.id, name: links.name, type: links.type, value: [archived.id] }]

  const copy = await send<Project>('POST', path, { title: 'Copy', template_id: 1, org_id: 1 })
  // The top card has no parent and is left out.
  const cards = db.cards.where(({ project_id, parent_id }) => project_id === copy.id && parent_id !== null)
  expect(cards.find(({ title }) => title === open.title)).toMatchObject({ attributes: [] })
  expect(cards.filter(({ is_archived }) => is_archived)).toEqual([])
  expect(cards.filter(({ attributes }) => attributes.some(({ type }) => type === 'members'))).toEqual([])
  // Who makes the copy counts as the creator of its cards, whoever made the originals.
  expect(cards.filter((card) => card.created_by?.username !== 'ada')).toEqual([])
  const tasks = await send<ProjectTask[]>('GET', `/projects/${copy.id}/recurring_cards`)
  const places = tasks.map(({ template_id }) => db.cards.get(template_id)?.project_id)
  // The schedules must use template cards of the copy, not of the source. An empty list would fail
  // as well, since the set has to hold the id of the copy.
  expect(new Set(places)).toEqual(new Set([copy.id]))
})

// In the first case the field of the organisation joins the three of the template. In the second
// it has the name of one of them, and that name may appear once only.
test.each([
  ['has the fields of its organisation', 'Cost centre', ['Cost centre', 'Priority', 'Owner', 'Due date']],
  ['has no two fields of one name', 'Owner', ['Priority', 'Owner', 'Due date']],
])('a workspace from a supplied template %s', async (_what, name, fields) => {
  await addOrgField(name, 'text')
  const template_id = db.projects.first(({ slug }) => slug === 'project-plan')!.id
  const { id } = await send<Project>('POST', '/organizations/1/projects', { title: 'Trial', template_id })
  expect(baseFields(db.projects.need(id)).map((field) => field.name)).toEqual(fields)
})

test('a deleted workspace leaves nothing behind, and an owner who is no member hears of it', async () => {
  // The id is read now, because the slug leads nowhere after the deletion.
  const { id } = db.projects.first(({ slug }) => slug === 'warehouse-move')!
  const { socket } = await join('ada', 'warehouse-move')
  const heard: string[] = []
  socket.onAny((event: string) => heard.push(event))
  await (
    await as('ben')
  )('/projects/warehouse-move', { method: 'DELETE' })
  await socket.emitWithAck('get')
  expect(heard).toEqual(['leave_project'])
  // Goes through the tables of `db` without naming them, so a new one whose rows have a
  // `project_id` is covered too.
  const rows = Object.values<{ all(): { id: number; project_id?: unknown }[] }>(db).flatMap((table) =>
    table.all(),
  )
  expect(rows.filter(({ project_id }) => project_id === id)).toEqual([])
})

test('the views of a copied workspace are about its own fields, contexts and log categories', async () => {
  const ada = await as('ada')
  const contextsOf = async (slug: string) =>
    ids((await ada(`/projects/${slug}/group-types`)).data as CardGroupType[])
  const copyOf = async (slug: string) => {
    const body = { org_id: 1, title: 'Copy' }
    // The contexts of the source are compared before and after, as copying must not add the copies
    // to it or take any away.
    const contexts = await contextsOf(slug)
    const { id } = (await ada(`/projects/${slug}/copy`, { method: 'POST', body })).data as { id: number }
    expect(await contextsOf(slug)).toEqual(contexts)
    const copy = (await ada(`/projects/${id}/board`)).data as Required<BoardPayload>
    return {
      ...copy,
      optionsOf: (name: string) => copy.views.find((view) => view.name === name)!.mode_options,
    }
  }
  // The functions above use this already, but they are first called below, when it is set.
  const ids = (records: { id: number }[]) => records.map(({ id }) => id)
  const launch = await copyOf('spring-launch')
  // Fields, contexts and log categories are each named in a different place of a view. Had an old
  // id stayed, it would be missing from the lists of the copy.
  expect(ids(launch.attributes)).toContain(launch.optionsOf('Road to launch').activeDatesAttrId)
  // Widgets lie deeper in the options, so this checks that nested ids are replaced too.
  const widgets = launch.optionsOf('How far are we?').widgets as { options: { group_type_id?: number } }[]
  expect(ids(launch.group_types)).toContain(
    widgets.find(({ options }) => options.group_type_id)!.options.group_type_id,
  )
  const desk = await copyOf('support-desk')
  expect(ids(desk.log_types)).toContain(desk.optionsOf('Phone calls').logsTypeId)
})

test('a workspace that becomes a card takes its types along, and gives them to nobody else', async () => {
  const ada = await as('ada')
  const own = (await ada('/projects', { method: 'POST', body: { title: 'Notes' } })).data as Project
  // Types that are not bound to one workspace, noted to see that the conversion adds none.
  const before = db.models.where(({ is_project_specific }) => !is_project_specific)
  const body = { parent_id: own.top_level_card_id, group_id: [] }
  await post('/test/jobs', { endsAtPoll: 1 })
  const { data } = await ada('/projects/support-desk/convert-to-card', { method: 'POST', body })
  // This poll ends the job; before it, the types need not have arrived.
  await ada(`/async/${(data as { async_id: number }).async_id}`)
  const { data: models } = await ada(`/projects/${own.id}/models`)
  expect(models).toContainEqual(expect.objectContaining({ name: 'Bug' }))
  // `Bug` now belongs to the receiving workspace alone. Were it shared, this list would have
  // grown.
  expect(db.models.where(({ is_project_specific }) => !is_project_specific)).toEqual(before)
})

test('who manages a workspace is called an administrator there, as no role binds them', async () => {
  const ada = await as('ada')
  const members = (await ada('/projects/1/members')).data as ProjectMember[]
  const isAdmin = (name: string) => members.find(({ user }) => user?.username === name)?.is_org_admin
  // Chiara is the counterexample: a flag that is set for everybody would fail here.
  expect([isAdmin('ben'), isAdmin('chiara')]).toEqual([true, false])
})
