/*
 * Checks the choices that option widgets offer, against a test server. The same questions are put
 * twice, for an open workspace, where things go by id, and for a search limited to that workspace,
 * where they go by name. `open` gives each test a client, both kinds of settings and the functions
 * to try.
 */
import { expect, it } from 'vitest'
import { openClient } from '@/app/card/cardActions/testClient'
import type { OptionChoice, WidgetSettings } from '@/app/common/options'
import { post } from '../../../../server/testServer'

async function open() {
  const client = await openClient('ada', 'spring-launch')
  await import('@/app/cross-project-views/withCards')
  const search: WidgetSettings = { filter_scopes: [['projects', client.project.id]] }
  return { ...client, search, ...(await import('./choices')), ...(await import('./groupingValues')) }
}

const labels = (choices?: OptionChoice[]) => choices?.map(([, label]) => label)
const headings = (choices: OptionChoice[]) => [...new Set(choices.map(([, , heading]) => heading))]

it('offers the same groupings and groups in a workspace, by id, as in a search of it, by name', async () => {
  const { project, search, groupByChoices, groupingValues } = await open()
  const [onBoard, found] = await Promise.all([groupByChoices({ project }), groupByChoices(search)])
  expect([onBoard, found].map(headings)).toEqual(Array(2).fill(['Contexts', 'Fields', 'Other']))
  // The two fixed groupings close the list, after those that depend on the workspace.
  expect(labels(onBoard.slice(-2))).toEqual(['Card types', 'State'])
  const [key, name] = onBoard[0]
  expect(key).toMatch(/^group_type:\d+$/)
  expect(found).toContainEqual([`name:${name}`, name, 'Contexts'])

  const byId = await groupingValues({ project, group_by_from: 'by', by: key })
  const byName = await groupingValues({ ...search, group_by_from: 'by', by: `name:${name}` })
  expect(byId![0]).toEqual(['__empty__', `(No ${name})`, name])
  expect(byId!.length).toBeGreaterThan(2)
  // The search may know more values than the board does, but it must not lack one of the board's.
  expect(labels(byName)).toEqual(expect.arrayContaining(labels(byId)!))
})

it('lists the values of the other groupings', async () => {
  const { project, groupingValues } = await open()
  const valuesOf = async (by?: string) => (await groupingValues({ project, group_by_from: 'by', by }))!
  // States come without the `__empty__` choice that the other groupings put first.
  expect(await valuesOf('state')).toHaveLength(7)
  const [none, ...types] = await valuesOf('models')
  expect(none).toEqual(['__empty__', '(No Card type)', 'Card type'])
  expect(new Set(types.map(([id]) => typeof id))).toEqual(new Set(['number']))
  // No grouping and an unknown field both give an empty list, not `undefined`.
  expect([await valuesOf(), await valuesOf('attribute:0')]).toEqual([[], []])
})

it('offers the fields of the wanted types and the groups of the chosen type', async () => {
  const { project, search, attributeChoices, groupChoices, groupTypeChoices } = await open()
  // Without a wanted type no field fits, so the list is empty although the workspace has fields.
  expect(await attributeChoices({ project })).toEqual([])
  for (const place of [{ project }, search]) {
    const dates = labels(await attributeChoices({ ...place, type: ['date'] }))
    expect(dates).toContain('Due date')
    expect(dates).not.toContain('Owner')
    const [[id, name]] = await groupTypeChoices(place)
    const groups = await groupChoices({ ...place, group_type_from: 'of', of: { id, name } })
    expect(headings(groups!)).toEqual([name])
  }
  expect(await groupChoices({ project, group_type_from: 'of', of: { id: 0 } })).toEqual([])
})

it('never calls a list empty that cannot be had, and tells it to nobody but who asks', async () => {
  const { project, search, alerts, ...lists } = await open()
  await post('/test/rules', { path: '/api/1.0/', method: 'GET', status: 400, error: 'Not now' })
  for (const list of [
    lists.groupTypeChoices,
    lists.attributeChoices,
    lists.groupByChoices,
    lists.logTypeChoices,
    lists.requestFormChoices,
  ]) {
    await expect(list({ project })).rejects.toThrow('Not now')
  }
  // Asked with the search, because for a project `groupChoices` reads only the store and would
  // send no request that could fail.
  await expect(lists.groupChoices(search)).rejects.toThrow('Not now')
  // The failure reaches the caller as a rejection and must not raise an alert besides.
  expect(alerts).toEqual([])
})
