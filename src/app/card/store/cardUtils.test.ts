/*
 * Sorts the same three cards by each kind of order that `getCompareFunc` knows and compares the
 * ids that come out. The rows cover properties, the state, a context (a negative number) and a
 * field id that no model has. The store of states must be filled before the first row runs, since
 * the order by state is read from it.
 */
import 'fake-indexeddb/auto'
import { beforeAll, expect, it } from 'vitest'
import '@/app/card'
import '@/app/card-groups'
import '@/app/card-models'
import '@/app/common'
import '@/app/project'
import { services } from '@/app/registry'
import { keepBuiltinStates } from './cardStateStore'
import type { OrderBy } from './cardUtils'
import { makeCard } from './fixtures'

beforeAll(async () => {
  // No row passes `states`, so ranks come from the builtin states kept here; a state missing there
  // would rank as -1, before the others.
  keepBuiltinStates(services)
  await services.cardStateStore.whenRestored()
})

/**
 * All memberships share the id 1. That works while the group store holds no group 1, as its title
 * would win over the one given here.
 */
const named = (title: string) => ({ id: 1, type_id: 7, position: 0, title })

// `-updated_at` without `reverse` puts the newest first: 3, 2, 1 belong to the cards 2, 3, 1. By
// context 7, card 3 counts as "art", its first title in the alphabet, and card 1, without a group,
// stays last in both directions. For 4711 the comparison is always 0, and the stable sort leaves
// the cards as they were.
it.each<[OrderBy, number[]]>([
  [{ value: 'title' }, [3, 1, 2]],
  [{ value: 'title', reverse: true }, [2, 1, 3]],
  [{ value: '-updated_at' }, [2, 3, 1]],
  [{ value: 'nb_children' }, [2, 1, 3]],
  [{ value: 'state' }, [1, 3, 2]],
  [{ value: -7 }, [3, 2, 1]],
  [{ value: -7, reverse: true }, [2, 3, 1]],
  [{ value: 4711 }, [1, 2, 3]],
])('orders cards by %o', (orderBy, ids) => {
  const cards = [
    makeCard(1, { title: 'b', updated_at: 1, nb_children: 2 }),
    makeCard(2, { title: '', updated_at: 3, nb_children: 0, state: 'closed', groups: [named('Web')] }),
    makeCard(3, {
      title: 'a',
      updated_at: 2,
      nb_children: 10,
      state: 'dropped',
      groups: [named('Zoo'), named('art')],
    }),
  ]
  expect(cards.sort(services.cardUtils.getCompareFunc(orderBy)).map(({ id }) => id)).toEqual(ids)
})
