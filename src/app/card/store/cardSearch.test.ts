/*
 * Runs queries through `createSearch` over four cards, 12 to 15, and compares the ids that are
 * left. Each row names a query and its cards. The stores are filled again for each row, so no row
 * depends on another.
 */
import 'fake-indexeddb/auto'
import { expect, it } from 'vitest'
import '@/app/card'
import '@/app/card-groups'
import '@/app/card-models'
import '@/app/common'
import '@/app/project'
import { replaceService, services } from '@/app/registry'
import { inGroup, makeCard } from './fixtures'

const { cardGroupTypeStore, cardStore } = services

// `#sprint:done` finds nothing because the Done group of card 13 is of type 1, Status.
it.each([
  ['#12 state:todo', [12]],
  ['#Done', [13]],
  ['#status:done', [13]],
  ['#sprint:done', []],
  ['@me', [14]],
  ['due:today', [15]],
  ['due:2020', [14]],
  ['model:- bike', [12, 14]],
  ['customer:acme', [15]],
])('finds cards by "%s"', (query, ids) => {
  replaceService('currentUser', { username: 'ada' })
  // The Swedish locale writes local dates as YYYY-MM-DD; an ISO string in UTC could name a
  // neighbouring day.
  const today = new Date().toLocaleDateString('sv')
  cardGroupTypeStore.upsertMany([
    { id: 1, name: 'Status', used_by: [1] },
    { id: 2, name: 'Sprint', used_by: [1] },
  ])
  cardStore.clear()
  cardStore.upsertMany([
    makeCard(12, { title: 'Paint the bike' }),
    makeCard(13, { groups: [{ ...inGroup(1, 0), title: 'Done' }], state: 'closed' }),
    makeCard(14, {
      title: 'Bikes',
      attributes: [
        { id: 1, name: 'Owner', type: 'members', value: [{ id: 1, username: 'Ada' }] },
        { id: 2, name: 'Due', type: 'date', value: '2020-05-01' },
      ],
    }),
    makeCard(15, {
      title: 'Bike',
      model_id: 3,
      attributes: [
        { id: 2, name: 'Due', type: 'date', value: { end: today } },
        { id: 3, name: 'Customer', type: 'text', value: ' ACME' },
      ],
    }),
  ])
  const search = services.cardSearch.createSearch(query)
  expect(search.filter(cardStore.query()).map(({ id }) => id)).toEqual(ids)
})
