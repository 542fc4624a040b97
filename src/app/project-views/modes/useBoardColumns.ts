import { computed, onScopeDispose } from 'vue'
import { tileExtras } from '@/app/card/cardLabels'
import { appEvents } from '@/app/common/appEvents'
import { live } from '@/app/live'
import { services } from '@/app/registry'
import { sameList } from '@/app/view-modes/groups/sameList'
import { columnsNamed, isContext, namesOf, reordered, sameColumns } from '@/app/view-modes/table/columnLists'
import type { TableColumn } from '@/app/view-modes/table/tableHost'
import type { Attribute } from '@/services/records'

const columnOf = (field: Attribute): TableColumn => ({
  id: field.id,
  name: field.name,
  label: field.name,
  fields: [field],
  fieldsOf: (_card, ids) => (isContext(field) || ids.includes(field.id) ? [field] : []),
})

/** The columns of the open board: one for each field, then one for each context. The view holds the names of those that show. */
export function useBoardColumns() {
  const { attributeTypes, boardContext } = services
  const scope = boardContext.top()
  const options = () => scope.viewModeOptions
  const stored = computed(() => options().get('visible_attributes'))
  const store = (names: string[]) => void options().update('visible_attributes', names)

  const available = computed<readonly TableColumn[]>((former) => {
    const fields = live(boardContext.getModelStore())
      .getAttributesFromModels(({ type }) => !attributeTypes.get(type)?.decorative)
      .sort()
    const contexts = live(boardContext.getGroupTypeStore(false)).asAttributes()
    return sameColumns(former, [...fields, ...contexts].map(columnOf))
  })
  const shown = computed<readonly TableColumn[]>((former) => {
    // Older views have an option for each column.
    const columns = stored.value
      ? columnsNamed(available.value, stored.value)
      : available.value.filter(({ id }) => options().get(`table_cols_${id}`) ?? true)
    return sameList(former, columns)
  })
  /** Without a list, all that tiles and titles can show does show: the first list must say so. */
  const names = () => stored.value ?? [...namesOf(shown.value), ...tileExtras().map(([name]) => name)]
  const without = (name: string) => names().filter((other) => other !== name)

  // One's own renaming is a change of the view. The list is written while the column still has its place in it.
  onScopeDispose(
    appEvents.on('tableColumnsRenamed', (_name, oldName) => {
      if (names().includes(oldName)) store(names())
    }),
  )

  return {
    shown,
    isShown: (name: string) => stored.value?.includes(name) ?? true,
    showLast: (name: string) => store([...without(name), name]),
    hide: (name: string) => store(without(name)),
    move: (moved: string[]) => store(reordered(names(), moved)),
  }
}
