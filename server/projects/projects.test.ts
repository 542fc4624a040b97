import { expect, test } from 'vitest'
import type { BoardPayload, Project, ProjectMember } from '../../src/services/records.ts'
import { db } from '../db.ts'
import { as, join, post } from '../testServer.ts'

test('a view takes the place of the one it is dropped on', async () => {
  const ada = await as('ada')
  const write = async (path: string, body: object) => (await ada(path, { method: 'POST', body })).data
  const ids: Record<string, number> = {}
  for (const name of ['A', 'B', 'C', 'D']) {
    ids[name] = ((await write('/views', { name, project_id: 1, mode: 'list' })) as { id: number }).id
  }
  const order = async () => {
    const { views } = (await ada('/projects/1/board')).data as { views: { name: string; position: number }[] }
    return views
      .filter(({ name }) => name in ids)
      .sort((a, b) => a.position - b.position)
      .map(({ name }) => name)
      .join('')
  }
  for (const [moved, target, result] of [
    ['B', 'D', 'ACDB'],
    ['D', 'A', 'DACB'],
    ['C', 'C', 'DACB'],
    ['D', null, 'ACBD'],
  ] as const) {
    await write(`/views/${ids[moved]}/reorder`, { before_view_id: target && ids[target] })
    expect(await order(), `${moved} onto ${target}`).toBe(result)
  }
})

test('somebody invited to a personal workspace can work there, and is locked out again when removed', async () => {
  const [ada, jonas] = [await as('ada'), await as('jonas')]
  const { data } = await ada('/projects', { method: 'POST', body: { title: 'Garden' } })
  const { id, top_level_card_id } = data as { id: number; top_level_card_id: number }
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

  const { socket } = await join('jonas', id)
  const heard: string[] = []
  socket.onAny((event: string) => heard.push(event))
  const [member] = invited.data as { id: number }[]
  await ada(`/projects/${id}/members/${member.id}`, { method: 'DELETE' })
  expect((await addCard()).status).toBe(403)
  await ada(`/cards/${top_level_card_id}`, { method: 'PUT', body: { title: 'Secret garden' } })
  // Answers come after the events that were sent before them.
  await socket.emitWithAck('get')
  expect(heard).toEqual(['leave_project'])
})

test('a colleague hears of a view only while it is shared', async () => {
  const ada = await as('ada')
  const { socket } = await join('ben', 1)
  const heard: string[] = []
  // The formulas of the sample may still be being computed.
  socket.onAny((event: string) => event.includes(':view_') && heard.push(event.replace(/.*:/, '')))
  const created = await ada('/views', { method: 'POST', body: { name: 'Mine', project_id: 1 } })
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
    const body = { org_id: null, team_id: null }
    const { data } = await ada('/projects/1/relocate-to-other-org', { method: 'POST', body })
    const { async_id } = data as { async_id: number }
    expect((await owner()).status).toBe('moving')
    return (await ada(`/async/${async_id}`)).data
  }
  await post('/test/jobs', { endsAtPoll: 1, fails: true })
  expect(await move()).toMatchObject({ done: true, failed: true })
  expect(await owner()).toMatchObject({ owner: { type: 'org' }, status: null })

  await post('/test/jobs', { fails: false })
  expect(await move()).toMatchObject({ done: true, failed: false })
  expect(await owner()).toMatchObject({ owner: { type: 'user' }, status: null })
})

test('a deleted workspace leaves nothing behind, and an owner who is no member hears of it', async () => {
  const { id } = db.projects.first(({ slug }) => slug === 'warehouse-move')!
  const { socket } = await join('ada', 'warehouse-move')
  const heard: string[] = []
  socket.onAny((event: string) => heard.push(event))
  await (
    await as('ben')
  )('/projects/warehouse-move', { method: 'DELETE' })
  await socket.emitWithAck('get')
  expect(heard).toEqual(['leave_project'])
  const rows = Object.values<{ all(): { id: number; project_id?: unknown }[] }>(db).flatMap((table) =>
    table.all(),
  )
  expect(rows.filter(({ project_id }) => project_id === id)).toEqual([])
})

test('the views of a copied workspace are about its own fields, contexts and log categories', async () => {
  const ada = await as('ada')
  const copyOf = async (slug: string) => {
    const body = { org_id: 1, title: 'Copy' }
    const { id } = (await ada(`/projects/${slug}/copy`, { method: 'POST', body })).data as { id: number }
    const copy = (await ada(`/projects/${id}/board`)).data as Required<BoardPayload>
    return {
      ...copy,
      optionsOf: (name: string) => copy.views.find((view) => view.name === name)!.mode_options,
    }
  }
  const ids = (records: { id: number }[]) => records.map(({ id }) => id)
  const launch = await copyOf('spring-launch')
  expect(ids(launch.attributes)).toContain(launch.optionsOf('Road to launch').activeDatesAttrId)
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
  const before = db.models.where(({ is_project_specific }) => !is_project_specific)
  const body = { parent_id: own.top_level_card_id, group_id: [] }
  await post('/test/jobs', { endsAtPoll: 1 })
  const { data } = await ada('/projects/support-desk/convert-to-card', { method: 'POST', body })
  await ada(`/async/${(data as { async_id: number }).async_id}`)
  const { data: models } = await ada(`/projects/${own.id}/models`)
  expect(models).toContainEqual(expect.objectContaining({ name: 'Bug' }))
  expect(db.models.where(({ is_project_specific }) => !is_project_specific)).toEqual(before)
})

test('who manages a workspace is called an administrator there, as no role binds them', async () => {
  const ada = await as('ada')
  const members = (await ada('/projects/1/members')).data as ProjectMember[]
  const isAdmin = (name: string) => members.find(({ user }) => user?.username === name)?.is_org_admin
  expect([isAdmin('ben'), isAdmin('chiara')]).toEqual([true, false])
})
