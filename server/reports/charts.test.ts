/*
 * Checks the figures of charts by asking for them as a signed-in person, while reading and
 * changing the records in `db` directly. Such a change needs no saving: the next request sees it.
 * Several tests reach one number by two ways, such as a chart and a search, and compare them,
 * which spares them fixed counts from the sample. `launch` gives them the workspace, its Status
 * context and a helper that asks for a chart.
 */
import { expect, test, vi } from 'vitest'
import type { CardLog } from '../../src/services/records.ts'
import { projectFields } from '../cards/rules/fields.ts'
import { db } from '../db.ts'
import { as } from '../testServer.ts'
import { catalogue } from './catalogue.ts'

/**
 * Covers the shapes that the tests meet: a chart, a notice that work has begun, or a reason for
 * failure.
 */
interface Answer {
  type?: string
  processing?: boolean
  reason?: string
  data: { labels: string[]; datasets: { label: string; data: number[] }[] }
}

async function launch(user = 'ada') {
  const ask = await as(user)
  const [{ id }] = db.projects.where(({ slug }) => slug === 'spring-launch')
  const [status] = db.groupTypes.where(({ name, used_by }) => name === 'Status' && used_by.includes(id))
  const chart = async (name: string, options: object, refresh = false, timezone?: string) =>
    (await ask(`/projects/${id}/charts/${name}`, { method: 'POST', body: { options, refresh, timezone } }))
      .data as Answer
  return { ask, id, status, chart }
}

test('every chart of the catalogue can be computed from the sample', async () => {
  const { chart, status } = await launch()
  // One set of options serves all charts, as each reads just the keys it knows.
  const formulas = { query: 'count()', value_query: '1', total_query: '2' }
  const options = { ...formulas, group_type_id: { id: status.id }, log_type_id: { name: 'Time spent' } }
  const types = new Set<unknown>()
  for (const { name } of catalogue) {
    const { type, reason } = await chart(name, options)
    // A chart that fails adds its reason in place of its type, so the comparison below breaks and
    // shows what went wrong.
    types.add(reason ?? type)
  }
  expect(types).toEqual(
    new Set(['value', 'progress', 'cards', 'table', 'bar', 'horizontalBar', 'doughnut', 'line']),
  )
})

test('the flow comes late, ends at what the groups hold today, and follows the board', async () => {
  const { chart, status } = await launch()
  const options = { group_type_id: status.id }
  // Asking for a refresh brings only the notice that work has begun. The later calls leave it out
  // and get the figures.
  expect(await chart('cumulative_flow_diagram', options, true)).toEqual({ processing: true })

  // The last point of each line in the flow is today, and must equal what the groups chart counts
  // for the same label.
  async function today() {
    const { labels, datasets } = (await chart('groups', options)).data
    const held = Object.fromEntries(labels.map((label, index) => [label, datasets[0].data[index]]))
    const flow = (await chart('cumulative_flow_diagram', options)).data.datasets
    expect(Object.fromEntries(flow.map(({ label, data }) => [label, data.at(-1)]))).toEqual(held)
    return held
  }
  const before = await today()
  const [ideas] = db.groups.where(({ type_id, title }) => type_id === status.id && title === 'Ideas')
  // The card has no children, so archiving it takes just one card out of the count.
  const [card] = db.cards.where(
    ({ groups, is_archived, nb_children }) =>
      !is_archived && !nb_children && groups.some(({ id }) => id === ideas.id),
  )
  card.is_archived = true
  expect(await today()).toEqual({ ...before, Ideas: before.Ideas - 1 })
})

test('the flow knows since when a card is in a group, also when it came with others and has changed since', async () => {
  const { ask, chart, id, status } = await launch()
  const [ideas, next] = db.groups.where(({ type_id }) => type_id === status.id)
  // The last point but one is yesterday. The numbers come in the order of the chart's datasets,
  // where `next` stands ahead of `ideas`; hence the order of names below.
  const yesterday = async () =>
    (await chart('cumulative_flow_diagram', { group_type_id: status.id })).data.datasets
      .filter(({ label }) => [ideas.title, next.title].includes(label))
      .map(({ data }) => data.at(-2)!)
  const [inNext, inIdeas] = await yesterday()
  const card = db.cards.first(
    ({ groups, is_archived }) => !is_archived && groups.some((one) => one.id === ideas.id),
  )!
  // Sets the clock back two days, so that the move is dated before yesterday. Only `Date` is
  // faked: with the timers faked too, the request could hang.
  vi.useFakeTimers({ now: Date.now() - 2 * 86_400_000, toFake: ['Date'] })
  const params = { group_id: [next.id] }
  const body = { operation: 'relocate', params, card_ids: [card.id] }
  await ask(`/projects/${id}/batch`, { method: 'POST', body })
  vi.useRealTimers()
  // Renamed at the real time, after the move. This later change must not make the flow believe
  // that the card reached its group today.
  await ask(`/cards/${card.id}`, { method: 'PUT', body: { title: 'Renamed' } })
  expect(await yesterday()).toEqual([inNext + 1, inIdeas - 1])
})

test('a field that holds groups divides the cards as a filter does', async () => {
  const { chart, id } = await launch()
  const [labels] = db.groupTypes.where(({ name, used_by }) => name === 'Labels' && used_by.includes(id))
  const group_by = `attribute:${labels.attribute_id}`
  const { data } = await chart('query', { query: 'count()', group_by, viz: 'pie' })
  // Counts the same cards through a filter, so the slice "Risky" and this number must agree.
  const risky = await chart('query', { query: 'query(#{Labels}:{Risky}, count())' })
  expect(data.datasets[0].data[data.labels.indexOf('Risky')]).toBe(risky.data)
})

test('whoever has not said yes says no, as on boards', async () => {
  const { chart, id } = await launch()
  const [field] = projectFields(db.projects.get(id)!).filter(({ type }) => type === 'bool')
  const { data } = await chart('query', { query: 'count()', group_by: `attribute:${field.id}`, viz: 'pie' })
  // Exactly two labels: cards without a value must fall under "No" and not form a third slice.
  expect(data.labels.toSorted()).toEqual(['No', 'Yes'])
})

test('durations add up as hours, on cards and in logs', async () => {
  const { chart, id } = await launch()
  const [card] = db.cards.where(
    ({ project_id, attributes }) => project_id === id && attributes.some(({ type }) => type === 'time'),
  )
  const field = card.attributes.find(({ type }) => type === 'time')!
  // Two and a half hours, so the sum over this one card is 2.5.
  field.value = '2:30'
  card.title = 'Timed'
  expect(await chart('query', { query: `query(title="Timed", sum({${field.name}}))` })).toMatchObject({
    data: 2.5,
  })

  const logs = db.stream.where(
    ({ stream_type, project_id }) => stream_type === 'log' && project_id === id,
  ) as CardLog[]
  // Each log becomes one and a half hours: four logs would give 6. The total asks for the category
  // of the first log, so it relies on all logs of the workspace sharing it.
  for (const log of logs) log.attributes.find(({ name }) => name === 'Hours')!.value = '1:30'
  expect(await chart('logs_number_sum', { log_type_id: logs[0].type_id })).toMatchObject({
    data: [[logs.length * 1.5]],
  })
})

test('logs count on the days of whoever asks', async () => {
  const { chart, id } = await launch()
  const logs = db.stream.where(({ stream_type, project_id }) => stream_type === 'log' && project_id === id)
  for (const log of logs) log.date = Math.floor(Date.now() / 1000) - 3600 * 24 * 5
  // These zones lie 25 hours apart, so a single moment falls on different calendar days in them,
  // at whatever hour the test runs. The logs are five days old, well within the 14 days of the
  // chart.
  for (const timeZone of ['Pacific/Kiritimati', 'Pacific/Pago_Pago']) {
    const { labels, datasets } = (
      await chart('logs_number_daily', { log_type_id: (logs[0] as CardLog).type_id }, false, timeZone)
    ).data
    const day = new Date(Number(logs[0].date) * 1000)
    // Keeps the days with a total other than zero. There must be one, named as the asker's own
    // calendar names it.
    const busy = labels.filter((_label, index) => datasets[0].data[index])
    expect(busy).toEqual([day.toLocaleDateString('en', { month: 'short', day: 'numeric', timeZone })])
  }
})

test('a chart that cannot be computed says why', async () => {
  const { chart } = await launch()
  expect(await chart('query', { query: 'count() / 0' })).toMatchObject({
    error: true,
    reason: 'Division by zero',
  })
})

test('a chart across workspaces counts the cards of each', async () => {
  const { ask, id } = await launch()
  const [other] = db.projects.where(({ slug }) => slug === 'support-desk')
  async function count(...ids: number[]) {
    const body = { options: { query: 'count()' }, filter_scopes: [['projects', ...ids]] }
    return ((await ask('/charts/query', { method: 'POST', body })).data as { data: number }).data
  }
  const each = [await count(id), await count(other.id)]
  // Were one of the counts zero, the sum below would hold even if that workspace had been ignored.
  expect(each).not.toContain(0)
  expect(await count(id, other.id)).toBe(each[0] + each[1])
})

test('figures count what lists and boards show, and add up the values of a mirrored card once', async () => {
  const { ask, id, chart } = await launch()
  // A mirror without attributes of its own shows those of its source, so the weight of 3 set there
  // must enter the sum once.
  const [mirror] = db.cards.where(
    (card) => card.project_id === id && card.is_link && !card.link_has_own_attributes,
  )
  const source = db.cards.need(mirror.link_id)
  source.attributes = [{ id: 1, name: 'Weight', type: 'number', value: 3 }]
  const box = db.cards.first(
    ({ project_id, nb_children, ref }) => project_id === id && ref > 0 && nb_children > 0,
  )!
  box.is_archived = true
  // The box is archived while it still has children, so the chart and the search must agree on
  // what becomes of those as well.
  const found = await ask(`/search?only_ids=true&filters=archived%3Dno&filter_scopes=project:${id}`)
  expect(await chart('query', { query: 'count()' })).toMatchObject({ data: (found.data as []).length })
  expect(await chart('query', { query: 'sum({Weight})' })).toMatchObject({ data: 3 })
})

test('a widget of cards finds them also in an archived workspace', async () => {
  const { ask, id } = await launch()
  db.projects.need(id).is_archived = true
  expect((await ask(`/search?only_ids=true&filter_scopes=project:${id}`)).data).toContainEqual(
    expect.any(Number),
  )
})

test('nobody gets figures of a workspace that is closed to them', async () => {
  const [{ id }] = db.projects.where(
    ({ owner }) => owner.type === 'user' && db.users.need(owner.id).username === 'ada',
  )
  const body = { options: { query: 'count()' }, filter_scopes: [['projects', id]] }
  const [ada, farid] = [await as('ada'), await as('farid')]
  // Ada's count shows that there is something to hide. Across workspaces, one that is closed to
  // Farid adds nothing to his result; when the path names it, he gets a 403.
  expect((await ada('/charts/query', { method: 'POST', body })).data).not.toMatchObject({ data: 0 })
  expect((await farid('/charts/query', { method: 'POST', body })).data).toMatchObject({ data: 0 })
  expect((await farid(`/search?only_ids=true&filter_scopes=project:${id}`)).data).toEqual([])
  expect((await farid(`/projects/${id}/charts/query`, { method: 'POST', body })).status).toBe(403)
})

test('a formula counts the cards that a chart counts', async () => {
  const { ask, id, chart } = await launch()
  // The formula is encoded because it travels in the address.
  const { data } = await ask(`/projects/${id}/query?q=${encodeURIComponent('count()')}`)
  expect(data).toEqual({ result: (await chart('query', { query: 'count()' })).data })
})
