import 'fake-indexeddb/auto'
import { expect, test } from 'vitest'
import '@/app/card'
import '@/app/card-groups'
import '@/app/card-models'
import '@/app/common'
import '@/app/project'
import { keepBuiltinStates } from '@/app/card/store/cardStateStore'
import { services } from '@/app/registry'
import { withGroupNames } from './groupNames'

test('groups have the names that boards give them, but for those that people have named', async () => {
  const { cardModelStore, cardStateStore, translation } = services
  await translation.loadAndSet('de')
  keepBuiltinStates(services)
  await cardStateStore.whenRestored()
  // Makes field 1 a yes-or-no field and field 2 a choice, both of model 3; the groupings below
  // refer to them by id or by name.
  const fields = ['bool', 'choice'].map((type, index) => ({ id: index + 1, name: type, type, model_id: 3 }))
  cardModelStore.upsert({ id: 3, attributes: fields } as never)

  // One set of labels serves all groupings, so a difference in the results comes from the grouping
  // alone. "None" is translated in each case.
  const labels = ['Yes', 'No', 'In Progress', 'None']
  const named = (group_by: string) =>
    withGroupNames({ type: 'pie', data: { labels } }, { options: { group_by } }).data
  expect(named('attribute:1')).toEqual({ labels: ['Ja', 'Nein', 'In Progress', 'Ohne'] })
  // A field can be named instead of numbered, with the same result.
  expect(named('name:bool')).toEqual({ labels: ['Ja', 'Nein', 'In Progress', 'Ohne'] })
  // Grouped by state, "Yes" and "No" could be names that people chose, so only the built-in state
  // is translated.
  expect(named('state')).toEqual({ labels: ['Yes', 'No', 'In Arbeit', 'Ohne'] })
  for (const grouping of ['attribute:2', 'group_type:1'])
    expect(named(grouping)).toEqual({ labels: ['Yes', 'No', 'In Progress', 'Ohne'] })
  // Tables carry their labels in the options, not in the data.
  expect(
    withGroupNames(
      { type: 'table', options: { rowLabels: ['No'] } },
      { options: { group_by: 'attribute:1' } },
    ),
  ).toEqual({
    type: 'table',
    options: { rowLabels: ['Nein'] },
  })

  // Those of charts that name them alike in every workspace, and what is counted.
  const chart = (name: string, label: string, series: string) => {
    const data = { labels: [label], datasets: [{ label: series }] }
    return withGroupNames({ data }, { chart: { name, title: '', options: [] } }).data
  }
  const titled = (label: string, series: string) => ({ labels: [label], datasets: [{ label: series }] })
  expect(chart('states', 'In Progress', 'Cards')).toEqual(titled('In Arbeit', 'Karten'))
  // Dates take the German form, while "Hours" stays as it is, unlike "Cards" above.
  expect(chart('logs_count', 'Nov 30', 'Hours')).toEqual(titled('30. Nov.', 'Hours'))
  expect(chart('cumulative_flow_diagram', 'Nov 30', 'Overdue')).toEqual(titled('30. Nov.', 'Overdue'))
})
