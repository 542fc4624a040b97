import { afterEach, expect, it } from 'vitest'
import { effectScope, nextTick, type EffectScope } from 'vue'
import '@/app/cross-project-views/testWorkspaces'
import { appEvents } from '@/app/common/appEvents'
import type { ViewModeOptions } from '@/app/project/board/boardScope'
import { mirrored } from '@/app/project/board/ObservablePlainObject'
import { replaceService, services } from '@/app/registry'
import type { CardModel } from '@/services/records'
import { useBoardColumns } from './useBoardColumns'

const { cardGroupTypeStore, cardModelStore } = services
let scope: EffectScope
afterEach(() => scope.stop())

function board(options: ViewModeOptions) {
  const attributes = ['Status', 'Cost', 'Line'].map((name, index) => ({
    id: index + 1,
    name,
    type: name === 'Line' ? 'separator' : 'text',
  }))
  const model = cardModelStore.upsert({ id: 1, attributes } as CardModel)
  cardGroupTypeStore.upsert({ id: 7, name: 'Area' })
  const viewModeOptions = mirrored(options)
  replaceService('boardContext', {
    top: () => ({ viewModeOptions }),
    getModelStore: () => cardModelStore,
    getGroupTypeStore: () => cardGroupTypeStore,
  } as never)
  scope = effectScope()
  const columns = scope.run(useBoardColumns)!
  return { ...columns, model, names: () => columns.shown.value.map(({ name }) => name) }
}

it.each<[ViewModeOptions, string[]]>([
  [{}, ['Cost', 'Status', 'Area']],
  [{ table_cols_2: false }, ['Status', 'Area']],
  [{ table_cols_2: false, visible_attributes: ['Status', 'Gone', 'Cost'] }, ['Status', 'Cost']],
])('with the options %o, shows %o', (options, names) => {
  expect(board(options).names()).toEqual(names)
})

it('loses none of the counters with the first choice, and shows a new field last', () => {
  const columns = board({})
  columns.showLast('Cost')
  columns.hide('Area')
  expect([columns.names(), columns.isShown('__comments__')]).toEqual([['Status', 'Cost'], true])
})

it('keeps a renamed column in its place in a view that has no list yet', async () => {
  const { model, names } = board({})
  appEvents.emit('tableColumnsRenamed', 'Total', 'Cost')
  cardModelStore.updateAttribute(model, { id: 2, name: 'Total' })
  await nextTick()
  expect(names()).toEqual(['Total', 'Status', 'Area'])
})

it('gives a renamed column its place and its width, and writes nothing for other changes', async () => {
  const options = { visible_attributes: ['Cost', '__ref__', 'Status'], columnWidths: { Cost: 200 } }
  const { visible_attributes: before } = options
  const { model } = board(options)
  cardModelStore.addAttributes(model, [{ id: 9, name: 'New', type: 'text' }])
  await nextTick()
  expect(options.visible_attributes).toBe(before)

  appEvents.emit('tableColumnsRenamed', 'Price', 'Cost')
  cardModelStore.updateAttribute(model, { id: 2, name: 'Price' })
  await nextTick()
  expect(options).toEqual({
    visible_attributes: ['Price', '__ref__', 'Status'],
    columnWidths: { Price: 200 },
  })
})
