/*
 * Drives request forms over HTTP as two kinds of people: visitors, who send no credentials, and
 * named users such as ada, who act for the team. Tests submit answers, then look at the result
 * from both sides or directly in the database. The variable `form` is shared: it is fetched before
 * each test, and the helpers take question ids from it at the moment they are called. A test that
 * assigns another form therefore redirects the helpers too, and one that keeps an old form acts
 * like a visitor whose page is out of date.
 */
import { beforeEach, expect, it } from 'vitest'
import type {
  Attribute,
  BoardPayload,
  Card,
  CardGroup,
  Project,
  Request,
  RequestForm,
} from '../../src/services/records.ts'
import { db } from '../db.ts'
import { as, url } from '../testServer.ts'

/**
 * The type of the answer is only asserted, not checked. The body is parsed for refusals as well,
 * so a reply that is not JSON makes the test fail here and not at its expectation.
 */
async function visit<Answer = Request>(method: string, path: string, body?: object) {
  const headers = { 'Content-Type': 'application/json' }
  // Without a body, JSON.stringify gives undefined and fetch sends none, which a GET needs.
  const response = await fetch(`${url}/api/1.0${path}`, { method, headers, body: JSON.stringify(body) })
  return { status: response.status, data: (await response.json()) as Answer }
}

let form: RequestForm
/**
 * Matches by the start of the label, so 'Who' finds 'Who?'. The first match wins, and a label that
 * no question has throws.
 */
const idOf = (label: string) => form.fields.find((field) => field.label?.startsWith(label))!.id!
const answers = (more: Record<string, unknown> = {}) => {
  // Later keys win: { 'Your address': '' } replaces the default address, while a new label such as
  // Photos is added to the two defaults.
  const given = { 'What happened': 'It hums', 'Your address': 'jo@example.com', ...more }
  return { data: Object.fromEntries(Object.entries(given).map(([label, value]) => [idOf(label), value])) }
}
const submit = (more?: Record<string, unknown>) => visit('POST', `/request-forms/${form.id}`, answers(more))

beforeEach(async () => {
  form = (await visit<RequestForm>('GET', '/request-forms/bug-report')).data
})

it('makes the card of a visitor, and shows them only what the form asks and what is meant for them', async () => {
  const choices = `/request-forms/${form.id}/field-choices/${idOf('How soon')}`
  // Relies on the order of the choices: the first is expected to be 'Today', which the groups of
  // the card confirm below.
  const [today] = (await visit<CardGroup[]>('GET', choices)).data
  const { data: sent } = await submit({
    'How soon': [today.id],
    Photos: [['a.txt', 'data:text/plain;base64,SGk=']],
  })

  const ada = await as('ada')
  const card = `/cards/${sent.card_id}`
  // 'Today' comes from the answer and 'New' from the form. The order counts, and so does the
  // length, since toMatchObject compares arrays item by item: answers are kept before the card
  // enters the form's own group.
  expect((await ada(card)).data as Card).toMatchObject({
    title: 'It hums',
    from_request: { token: sent.token, email: 'jo@example.com' },
    groups: [{ title: 'Today' }, { title: 'New' }],
  })
  // The form has no question for Customer, and the first comment lacks show_in_request. Both must
  // be missing from what the visitor reads, while the second comment must be there.
  await ada(`${card}/attributes/Customer`, { method: 'POST', body: { value: 'Difficult' } })
  await ada(`${card}/comments`, { method: 'POST', body: { message: 'Among us' } })
  await ada(`${card}/comments`, { method: 'POST', body: { message: 'Sorry', show_in_request: true } })

  const { data: seen } = await visit('GET', `/requests/${sent.token}`)
  // The title and the chosen group are answers too, but they are not among the attributes: they
  // have places of their own in the request.
  expect(seen.attributes.map(({ name }) => name)).toEqual(['E-mail', 'Photos'])
  expect(seen.comments.map(({ message }) => message)).toEqual(['Sorry'])
  expect(seen.current_group_id).toBe(form.tracking_groups[0].id)
})

it('leads to the copy, with its groups, from the form of a copied workspace', async () => {
  const ada = await as('ada')
  const body = { org_id: 1, title: 'Desk copy' }
  const { id } = (await ada('/projects/support-desk/copy', { method: 'POST', body })).data as Project
  const { views, request_forms } = (await ada(`/projects/${id}/board`)).data as BoardPayload
  // The view of the copy has to name the form of the copy. If it still held the id of the original
  // form, the search in the copied board's forms would find nothing.
  const { mode_options } = views!.find(({ mode }) => mode === 'form')!
  // From here on idOf and submit work with the copied form and its own question ids.
  form = request_forms!.find((one) => one.id === mode_options.formId)!
  const [today] = (
    await visit<CardGroup[]>('GET', `/request-forms/${form.id}/field-choices/${idOf('How soon')}`)
  ).data
  const { data: sent } = await submit({ 'How soon': [today.id] })
  // No photo was sent this time, so the address is the one attribute that the card may have.
  expect((await ada(`/cards/${sent.card_id}`)).data).toMatchObject({
    project_id: id,
    groups: [{ title: 'Today' }, { title: 'New' }],
    attributes: [{ name: 'E-mail' }],
  })
  expect(sent.current_group_id).toBe(form.tracking_groups[0].id)
})

it('brings requests to the main board when their own lies below an archived card', async () => {
  const ada = await as('ada')
  const main = db.projects.need(form.project_id).top_level_card_id
  const addBelow = async (id: Card['id'], title: string) =>
    (await ada(`/cards/${id}/children`, { method: 'POST', body: { title } })).data as Card
  // Two levels are needed: archiving Repairs leaves Lamps itself unarchived, so the form's parent
  // looks usable until its ancestors are looked at as well.
  const above = await addBelow(main, 'Repairs')
  const board = await addBelow(above.id, 'Lamps')
  const body = { add_to_parent_id: board.id }
  await ada(`/projects/${form.project_id}/request-forms/${form.id}`, { method: 'PUT', body })
  // Submits a new request at each call, so the two expectations speak of two different cards.
  const parentOfNext = async () => db.cards.need((await submit()).data.card_id).parent_id
  expect(await parentOfNext()).toBe(board.id)
  await ada(`/cards/${above.id}/archive`, { method: 'POST' })
  expect(await parentOfNext()).toBe(main)
})

// Each row spoils one answer of a submission that is otherwise complete, so the refusal can be put
// down to that answer. In the last row the first file is in order and only the second entry is
// not, which shows that a refusal halfway leaves nothing of the first.
it.each([
  ['a blank title', { 'What happened': ' ' }],
  ['no address', { 'Your address': '' }],
  ['a name for an address', { 'Your address': 'Ada Moreau' }],
  ['a group that is no choice', { 'How soon': [1] }],
  ["somebody else's file", { Photos: [['a.txt', 'data:text/plain;base64,SGk='], 1] }],
])('refuses %s and leaves no card or file behind', async (_name, more) => {
  // Files are counted beside cards because an answer can bring a file along before a later one is
  // refused.
  const count = () => [db.cards.all().length, db.files.all().length]
  const before = count()
  expect((await submit(more)).status).toBe(400)
  expect(count()).toEqual(before)
})

it('lets a visitor name the people of the workspace, and nobody else', async () => {
  const owner = db.projects.need(1).attributes.find(({ type }) => type === 'members')!
  const fields = [{ type: 'attribute', label: 'Who?', attribute_id: owner.id }]
  const body = { name: 'Ask somebody', public_permission: 2, fields }
  const ada = await as('ada')
  form = (await ada('/projects/1/request-forms', { method: 'POST', body })).data as RequestForm
  async function naming(name: string) {
    // Both names belong to stored users, so a refusal cannot come from an unknown id.
    const { id } = db.users.first(({ username }) => username === name)!
    return (await visit('POST', `/request-forms/${form.id}`, { data: { [idOf('Who')]: [id] } })).status
  }
  // The array is evaluated in order, so ben's request is finished before nora's begins.
  expect([await naming('ben'), await naming('nora')]).toEqual([200, 400])
})

it('tells the address of a sender to the team, and to no stranger, also when it was corrected', async () => {
  const { data: sent } = await submit({ 'Your address': 'jo@exmaple.com' })
  await visit('PUT', `/requests/${sent.token}`, answers())
  // The visitor writes under their address, so the stream holds it as the name of an author and
  // not just as a value.
  await visit('POST', `/requests/${sent.token}/comments`, { message: 'Hello?' })
  const [ada, nora] = [await as('ada'), await as('nora')]
  const body = { value: 'jo@example.org' }
  // Changes the field of the card, not the request. From now on the field says example.org while
  // the sender is still known as example.com.
  await ada(`/cards/${sent.card_id}/attributes/E-mail`, { method: 'POST', body })
  // A formula that quotes the field carries the address into a second value, which has to be
  // hidden from strangers too.
  const formula = { name: 'Mail', type: 'formula', options: { query: '"Mail: " + {E-mail}' } }
  const fields = `/projects/${form.project_id}/attributes`
  await ada(fields, { method: 'POST', body: { attributes: [formula] } })
  const place = { project_id: form.project_id, object_type: 'card', object_id: sent.card_id }
  const share = (await ada('/share', { method: 'POST', body: place })).data as { token: string }
  // Strangers must be able to open these pages at all, or the missing address would prove nothing.
  await ada(`/projects/${form.project_id}/access`, { method: 'PUT', body: { is_public: true } })

  const [board, stream] = [`/projects/${form.project_id}/board`, `/cards/${sent.card_id}/stream`]
  const value = `/cards/${sent.card_id}/attributes/E-mail/value`
  // Five paths, each read without an account and as nora, make ten answers.
  const seen = await Promise.all(
    [`/share/${share.token}`, board, stream, `/cards/${sent.card_id}`, value].flatMap((path) => [
      visit('GET', path),
      nora(path),
    ]),
  )
  expect(seen.map(({ status }) => status)).toEqual(Array(10).fill(200))
  // Nor the members' own.
  expect(JSON.stringify(seen)).not.toMatch(/@ex/)

  // The team reads the formula in full, so the address is hidden by reader and not removed from
  // the value.
  expect((await ada(`/cards/${sent.card_id}/attributes/Mail/value`)).data).toBe('Mail: jo@example.org')

  const known = [stream, '/organizations/acme/pii/data?identifier=jo@example.com']
  for (const path of known) expect(JSON.stringify((await ada(path)).data)).toContain('jo@example.com')

  // Nor do they when the form is gone.
  await ada(`/projects/${form.project_id}/request-forms/${form.id}`, { method: 'DELETE' })
  // With the form deleted, its questions can no longer tell which field holds the address. The
  // card has to know it by itself.
  for (const path of [stream, `/cards/${sent.card_id}`, `/cards/${sent.card_id}/history`]) {
    expect(JSON.stringify((await visit('GET', path)).data)).not.toMatch(/@ex/)
  }
})

it('asks for no field that is gone, and gives its place to no other question', async () => {
  const ada = await as('ada')
  const project = `/projects/${form.project_id}`
  const { data: fields } = await ada(`${project}/attributes`, {
    method: 'POST',
    body: { attributes: ['Phone', 'Account'].map((name) => ({ name, type: 'text' })) },
  })
  // The answer lists the fields of the workspace with the new ones at its end, in the order sent.
  const [phone, account] = (fields as { id: number }[]).slice(-2)
  const question = (label: string, { id }: { id: number }) => ({ type: 'attribute', label, attribute_id: id })
  const save = async (questions: object[]) => {
    // Makes the last question the one for the address. With [title, Account, address] that is
    // index 2.
    const body = { fields: questions, anonymous_email_field_idx: questions.length - 1 }
    return (await ada(`${project}/request-forms/${form.id}`, { method: 'PUT', body })).data as RequestForm
  }
  const [title, address] = form.fields
  form = await save([title, address, question('Phone', phone)])
  // Built from the form as it is now, with Phone in third place. The result of the next save is
  // not assigned, so the visitor sends ids from before the change.
  const begun = answers({ Phone: '030 1234' })
  await save([title, question('Account', account), address])
  const { data: sent } = await visit('POST', `/request-forms/${form.id}`, begun)
  // The number is neither kept as Phone, which is no longer asked, nor taken for an answer to
  // Account.
  expect(sent.attributes.map(({ value }) => value)).toEqual(['jo@example.com'])

  await ada(`${project}/attributes/${account.id}`, { method: 'DELETE' })
  form = (await visit<RequestForm>('GET', '/request-forms/bug-report')).data
  // With Account gone the address moves from index 2 to 1, and the index has to move along.
  expect(form).toMatchObject({ fields: [title, address], anonymous_email_field_idx: 1 })
})

it('offers the choices that a field has now, and leaves out what a type takes along that is switched off', async () => {
  const ada = await as('ada')
  const project = `/projects/${form.project_id}`
  const made = { name: 'Route', type: 'choice', options: { items: ['By ship', 'By air'] } }
  const { data: fields } = await ada(`${project}/attributes`, {
    method: 'POST',
    body: { attributes: [made] },
  })
  const route = (fields as Attribute[]).at(-1)!
  // The form asks for a field that belongs to a card type, which is deleted further down and takes
  // its question with it.
  const task = db.models.first(({ name }) => name === 'Task')!
  const asked = [route, task.attributes[0]].map(({ id, name }) => ({
    type: 'attribute',
    label: name,
    attribute_id: id,
  }))
  const body = { fields: [...form.fields, ...asked] }
  await ada(`${project}/request-forms/${form.id}`, { method: 'PUT', body })

  const options = { items: ['By sea', 'By air'] }
  await ada(`${project}/attributes/${route.id}`, { method: 'PUT', body: { options } })
  await ada(`${project}/models/${task.id}`, { method: 'DELETE' })
  form = (await visit<RequestForm>('GET', '/request-forms/bug-report')).data
  // Route is last again because the question after it has gone, and its items are the present
  // ones, not those from when the form was saved.
  expect(form.fields.at(-1)).toMatchObject({ label: 'Route', attribute: { options } })
  expect((await submit({ Route: 'By sea' })).status).toBe(200)
})

it('goes on when the steps of its process are renamed or deleted', async () => {
  const { token } = (await submit()).data
  const [first, second, third] = form.tracking_groups
  // Changed directly in the database, so no route has a chance to adjust the form on the way.
  db.groups.need(second.id).title = 'Under way'
  db.groups.delete(Number(third.id))
  const { data: seen } = await visit('GET', `/requests/${token}`)
  expect(seen.form.tracking_groups.map(({ title }) => title)).toEqual([first.title, 'Under way'])

  const ada = await as('ada')
  // Names the deleted step twice, as a step and as the group for new cards. Saving goes through
  // and keeps just the step that exists.
  const body = { tracking_group_ids: [first.id, third.id], add_card_to_group_id: third.id }
  const saved = await ada(`/projects/${form.project_id}/request-forms/${form.id}`, { method: 'PUT', body })
  expect(saved.data).toMatchObject({ tracking_groups: [{ id: first.id }] })
})

it('lets visitors do no more than the form allows', async () => {
  const request = `/requests/${(await submit()).data.token}`
  // Shows that the edit works before the settings change, so the 403 below is due to them.
  expect((await visit('PUT', request, answers({ 'What happened': 'It buzzes' }))).data.title).toBe(
    'It buzzes',
  )

  const ada = await as('ada')
  const body = { public_permission: 1, editable_after_submit: false, allow_comments: false }
  await ada(`/projects/${form.project_id}/request-forms/${form.id}`, { method: 'PUT', body })
  // Promise.all keeps the order of the calls, whichever ends first, so the statuses can be
  // compared by position. The last one is 404: an unknown token is not found, where the others are
  // forbidden.
  const attempts = await Promise.all([
    visit('PUT', request, answers()),
    visit('POST', `${request}/comments`, { message: 'Hello' }),
    visit('GET', `/request-forms/${form.id}/field-choices/${idOf('How soon')}`),
    submit(),
    visit('GET', '/requests/guessed'),
  ])
  expect(attempts.map(({ status }) => status)).toEqual([403, 403, 403, 403, 404])
})

it('takes nothing for an archived workspace, where nobody would see it', async () => {
  const { token } = (await submit()).data
  const ada = await as('ada')
  await ada(`/projects/${form.project_id}/archive`, { method: 'POST' })
  expect((await submit()).status).toBe(404)
  // A request from before can still be read. It counts as closed although nobody closed it,
  // because that is worked out from what is archived.
  expect((await visit('GET', `/requests/${token}`)).data.closed).toBe(true)
})
