/*
 * Checks that the server turns down what a person may not do or send, and with which status.
 * Before each test `things` gathers the ids that the requests need, and `ask` sends a line such as
 * "PUT /views/5" in the name of a person. A table of deeds expects 403 throughout; the tests after
 * it cover blank names, pictures, tokens that have run out and mirrored cards. Records are also
 * read and changed straight in `db`, which the server under test shares, so such a change holds
 * for the next request.
 */
import { beforeEach, expect, test } from 'vitest'
import { db } from './db.ts'
import { startJob } from './jobs.ts'
import type { People } from './sample/people.ts'
import { as, post, url } from './testServer.ts'

type Person = keyof People
type Ask = [line: string, body?: object]

/**
 * The line is split at its space into method and path. A GET is sent without a body, since fetch
 * refuses one there.
 */
async function ask(person: Person, [line, body = {}]: Ask) {
  const [method, path] = line.split(' ')
  return (await as(person))(path, { method, body: method === 'GET' ? undefined : body })
}
const make = async (person: Person, path: string, body: object) =>
  (await ask(person, [`POST ${path}`, body])).data as { id: number; token: string }

/** Things of the workspace "Spring launch", where Kim only looks on and Chiara and Farid work. Nora is a stranger. */
async function things() {
  // The context and the field must be in use by this workspace, because Chiara later tries to
  // reach them by way of a workspace of her own. The view and the link are made by Ada, so they
  // belong to neither Kim nor Farid.
  const launch = db.projects.first(({ slug }) => slug === 'spring-launch')!
  const isUsed = ({ used_by }: { used_by: number[] }) => used_by.includes(launch.id)
  const form = db.requestForms.first(({ project_id }) => project_id === launch.id)!
  const context = db.groupTypes.first((type) => isUsed(type) && type.is_project_specific === true)!
  const model = db.models.first((type) => isUsed(type) && type.attributes.length > 0)!
  const board = launch.top_level_card_id
  const share = { project_id: launch.id, object_type: 'card', object_id: board }
  return {
    launch: launch.id,
    support: db.projects.first(({ slug }) => slug === 'support-desk')!.id,
    board,
    form: form.id,
    context: context.id,
    field: `/models/${model.id}/attributes/${model.attributes[0].id}`,
    integration: db.integrations.all()[0].id,
    view: (await make('ada', '/views', { name: 'Shared', project_id: launch.id, public: true })).id,
    link: (await make('ada', '/share', share)).token,
    chiara: (await make('chiara', '/projects', { title: 'Elsewhere' })).id,
  }
}
let its: Awaited<ReturnType<typeof things>>
beforeEach(async () => void (its = await things()))

/**
 * A function, because `its` is still empty when the table below is built; the ids exist only once
 * `beforeEach` has run. The rows hold functions for the same reason.
 */
const ofForm = () => ({ mode: 'form', mode_options: { formId: its.form } })

test.each<[Person, string, () => Ask | Promise<Ask>]>([
  ['kim', 'make a form', () => ['POST /views', { name: 'Wishes', project_id: its.launch, mode: 'form' }]],
  [
    'kim',
    'rename a form',
    async () => {
      // Kim may make an ordinary view, so the refusal can only concern turning it into the form's
      // view.
      const { id } = await make('kim', '/views', { name: 'Mine', project_id: its.launch })
      return [`PUT /views/${id}`, ofForm()]
    },
  ],
  [
    'nora',
    'rename a form',
    async () => [`PUT /views/${(await make('nora', '/views', { name: 'Mine' })).id}`, ofForm()],
  ],
  ['kim', 'move a shared view', () => [`POST /views/${its.view}/reorder`]],
  ['farid', 'take down a shared link', () => [`DELETE /share/${its.link}`]],
  ['kim', 'clear an error', () => [`DELETE /organizations/acme/integrations/${its.integration}/error`]],
  ['kim', 'upload a file', () => [`POST /projects/${its.launch}/files`]],
  [
    'kim',
    'join a workspace',
    () => {
      // Even with joining switched on for team members, Kim is expected to be refused.
      db.projects.need(its.support).team_members_can_autojoin = true
      return [`POST /projects/${its.support}/join`]
    },
  ],
  [
    'kim',
    'add a card with the role of somebody who may',
    async () => {
      const { id: user_id } = db.users.first(({ username }) => username === 'kim')!
      await make('ada', `/projects/${its.support}/members`, { user_id })
      return [`POST /cards/${db.projects.need(its.support).top_level_card_id}/children`, { title: 'Hers' }]
    },
  ],
  ['kim', 'copy a workspace into the team', () => [`POST /cards/${its.board}/copy`]],
  ['chiara', 'delete a context', () => [`DELETE /projects/${its.chiara}/group-types/${its.context}`]],
  ['chiara', 'rename a field', () => [`PUT ${its.field}`, { project_id: its.chiara, name: 'Hers' }]],
  [
    'ben',
    "read Ada's job",
    () => [
      `GET /async/${
        startJob(
          db.users.first(({ username }) => username === 'ada')!,
          () => {},
        ).async_id
      }`,
    ],
  ],
])('%s may not %s', async (person, _deed, request) => {
  // Building the request may itself create views or members, so it comes before the snapshot. What
  // differs afterwards could then only come from the refused call.
  const line = await request()
  const before = JSON.stringify(db.requestForms.all())
  expect(await ask(person, line)).toMatchObject({ status: 403 })
  // A 403 alone would not show that the forms were left untouched before the refusal.
  expect(JSON.stringify(db.requestForms.all())).toBe(before)
})

test.each([
  ['/views/{view}'],
  ['/projects/{launch}'],
  ['/projects/{launch}/request-forms/{form}'],
  ['/group-types/{context}'],
  ['/organizations/acme'],
])('%s cannot be renamed to blanks', async (path) => {
  // Puts the ids of this test into the path: with a view of id 7, "/views/{view}" becomes
  // "/views/7".
  const filled = path.replace(/\{(\w+)\}/g, (_, name: string) => `${its[name as keyof typeof its]}`)
  // Sends both keys, so that one body serves paths that call their name `name` and those that call
  // it `title`.
  expect(await ask('ada', [`PUT ${filled}`, { name: '  ', title: '  ' }])).toMatchObject({ status: 400 })
})

const svg = '<?xml version="1.0"?><svg xmlns="http://www.w3.org/2000/svg"/>'

test.each([
  ['/me', 'avatar'],
  ['/organizations/acme', 'logo'],
  ['/organizations/acme', 'image_cover'],
  ['/projects/spring-launch', 'image_cover'],
  ['/projects/spring-launch', 'template_preview_media'],
  ['/cards/1', 'image_cover'],
])('%s takes pictures as "%s", and nothing that only calls itself one', async (path, field) => {
  const ada = await as('ada')
  const send = async (text: string, method = 'POST') => {
    const body = new FormData()
    // File name and declared type stay those of a PNG, whatever the text is. The answers can
    // therefore differ only by the content: words give 400, while an SVG passes.
    body.append(field, new File([text], 'picture.png', { type: 'image/png' }))
    return (await ada(path, { method, body })).status
  }
  expect(await send('Only words')).toBe(400)
  expect(await send(svg)).toBe(200)
  if (path !== '/me') expect(await send(svg, 'PUT')).toBe(415)
})

test('a token that has run out makes no guest', async () => {
  const ada = await as('ada')
  const board = '/projects/open-roadmap/board'
  // The reset comes after Ada has her token, so the server no longer knows it. Her request must
  // fail with 401 instead of being served as that of a guest, although the same board is open to
  // requests without a token.
  await post('/test/reset')
  expect((await ada(board)).status).toBe(401)
  expect((await fetch(`${url}/api/1.0${board}`)).status).toBe(200)
})

test('a mirror gives no right to the card that it shows', async () => {
  const roadmap = db.projects.first(({ slug }) => slug === 'open-roadmap')!
  const shown = db.cards.first(
    ({ project_id, parent_id }) => project_id === roadmap.id && parent_id !== null,
  )!
  // Kept as a value, because `shown` is the live record and would change along with the card.
  const { state } = shown
  const board = `/cards/${db.projects.need(its.chiara).top_level_card_id}`
  const { id: type_id } = await make('chiara', `/projects/${its.chiara}/group-types`, { name: 'Status' })
  const done = await make('chiara', `${board}/groups`, { type_id, title: 'Done', card_state: 'completed' })
  const mirror = await make('chiara', `${board}/children`, { link_to: shown.id })

  // Moving the mirror into a group that completes its cards is allowed, since the board is
  // Chiara's. The card behind it must keep its state all the same, and setting that state directly
  // through the mirror is refused.
  const move = { group_id: [done.id] }
  expect(await ask('chiara', [`POST /cards/${mirror.id}/relocate`, move])).toMatchObject({ status: 200 })
  const change = { operation: 'set_state', card_ids: [mirror.id], params: { state: 'completed' } }
  expect(await ask('chiara', [`POST /projects/${its.chiara}/batch`, change])).toMatchObject({ status: 403 })
  expect(shown.state).toBe(state)
})
