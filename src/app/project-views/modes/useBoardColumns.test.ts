import { afterEach, expect, it } from 'vitest'
import { effectScope, type EffectScope } from 'vue'
import '@/app/cross-project-views/testWorkspaces'
import type { ViewModeOptions } from '@/app/project/board/boardScope'
import { mirrored } from '@/app/project/board/ObservablePlainObject'
import { replaceService, services } from '@/app/registry'
import type { CardModel } from '@/services/records'
import { useBoardColumns } from './useBoardColumns'

const { cardGroupTypeStore, cardModelStore } = services
let scope: EffectScope
afterEach(() => scope.stop())
/** Whether the open view has become an unsaved one. */
let isDraft: boolean

function board(options: ViewModeOptions) {
  // The ids follow the positions: Status is 1, Cost is 2 and Line is 3.
  const attributes = ['Status', 'Cost', 'Line'].map((name, index) => ({
    id: index + 1,
    name,
    type: name === 'Line' ? 'separator' : 'text',
  }))
  const model = cardModelStore.upsert({ id: 1, attributes } as CardModel)
  cardGroupTypeStore.upsert({ id: 7, name: 'Area' })
  isDraft = false
  let isQuiet = false
  // A change outside withoutDraft makes the view a draft, and ||= keeps it one whatever follows.
  const viewModeOptions = mirrored(options, () => (isDraft ||= !isQuiet))
  replaceService('boardContext', {
    top: () => ({
      viewModeOptions,
      // A getter, so that the draft state is read at the time of asking; a plain property would
      // stay false.
      get activeView() {
        return { _draft: isDraft }
      },
    }),
    withoutDraft(change: () => void) {
      isQuiet = true
      change()
      isQuiet = false
    },
    getModelStore: () => cardModelStore,
    getGroupTypeStore: () => cardGroupTypeStore,
  } as never)
  // The composable calls onScopeDispose and so needs an active scope.
  scope = effectScope()
  const columns = scope.run(useBoardColumns)!
  return { ...columns, model, names: () => columns.shown.value.map(({ name }) => name) }
}

// Line is a separator and gets no column. In the second row table_cols_2 hides Cost, whose id is
// 2. In the third the list wins over that old option, gives the order, and its unknown name Gone
// is passed over.
it.each<[ViewModeOptions, string[]]>([
  [{}, ['Cost', 'Status', 'Area']],
  [{ table_cols_2: false }, ['Status', 'Area']],
  [{ table_cols_2: false, visible_attributes: ['Status', 'Gone', 'Cost'] }, ['Status', 'Cost']],
])('with the options %o, shows %o', (options, names) => {
  expect(board(options).names()).toEqual(names)
})

// Without a list, the first choice writes down the shown names and the extras of the tiles. Cost
// then goes to the end and Area drops out, which leaves Status before Cost, with __comments__
// still in the list.
it('loses none of the counters with the first choice, and shows a new field last', () => {
  const columns = board({})
  columns.showLast('Cost')
  columns.hide('Area')
  expect([columns.names(), columns.isShown('__comments__')]).toEqual([['Status', 'Cost'], true])
})
