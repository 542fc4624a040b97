/*
 * Checks that aliases of states follow their groups and that the built-in states stay present and
 * translated. The tests share one store that is set up before the first, so later ones start with
 * what earlier ones left.
 */
import 'fake-indexeddb/auto'
import { beforeAll, expect, it, onTestFinished } from 'vitest'
import '@/app/card'
import '@/app/card-groups'
import '@/app/card-models'
import '@/app/common'
import { translation } from '@/app/common/translation'
import '@/app/project'
import { services } from '@/app/registry'
import { keepBuiltinStates } from './cardStateStore'
import { makeCard, makeGroup, makeProject } from './fixtures'

const { cardGroupStore, cardGroupTypeStore, cardStateStore, cardStore, projectStore } = services

beforeAll(async () => {
  keepBuiltinStates(services)
  await cardStateStore.whenRestored()
  projectStore.upsert(makeProject(1))
  cardGroupTypeStore.upsert({ id: 1, name: 'Status', scope: 'card', used_by: [1] })
})

it('puts the groups that stand for a state in its place, as long as they do', () => {
  const groups = [
    makeGroup(1, { title: 'Shipped', card_state: 'completed', position: 2 }),
    makeGroup(2, { title: 'Checked', card_state: 'completed', position: 1 }),
    makeGroup(3, { title: 'Elsewhere', card_state: 'completed', parent_id: 99 }),
  ]
  // The groups must be in their store, since the list of aliases looks each one up by the alias's
  // id.
  cardGroupStore.upsertMany(groups)
  groups.forEach((group) => cardStateStore.createOrUpdateAliasFromGroup(group))
  const shown = cardStore.insert(makeCard(10, { state: 'completed', state_alias_id: 1 }))

  const labels = () => cardStateStore.getAvailableForCard(shown).map(({ label }) => label)
  // Checked comes first by its position, 1 before 2. Elsewhere is left out, as its parent 99 is
  // not that of the card.
  expect(labels().slice(-3)).toEqual(['Checked', 'Shipped', 'Closed'])
  expect(cardStateStore.getForCard(shown).label).toBe('Shipped')

  // Archiving removes the alias, so the card that showed it falls back to its built-in state.
  cardStateStore.createOrUpdateAliasFromGroup({ ...groups[0], is_archived: true })
  expect(labels().slice(-3)).toEqual(['Waiting', 'Checked', 'Closed'])
  expect([shown.state_alias_id, cardStateStore.getForCard(shown).label]).toEqual([null, 'Completed'])
})

it("keeps the built-in states in the user's language when the server sends them", async () => {
  await translation.loadAndSet('de')
  onTestFinished(() => translation.set('en'))
  const stored = cardStateStore.upsertMany([
    { id: 'completed', label: 'Completed' },
    { id: 4, alias: 'completed', label: 'Completed' },
  ])
  // An entry whose id is a built-in state is translated; the alias keeps the name it came with.
  expect(stored.map(({ label }) => label)).toEqual(['Erledigt', 'Completed'])
  cardStateStore.removeById(4)
})

it('has the built-in states again after it was emptied', async () => {
  cardStateStore.clear()
  // The refill waits for `whenRestored`, so the states are not back yet when `clear` returns.
  await expect.poll(() => cardStateStore.getBuiltinStates()).toHaveLength(7)
})
