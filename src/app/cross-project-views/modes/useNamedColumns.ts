import { computed } from 'vue'
import { toggled } from '@/app/common/toggled'
import { _ } from '@/app/common/translation'
import { live } from '@/app/live'
import { services } from '@/app/registry'
import type { CardSource } from '@/app/view-modes/cardSource'
import { sameList } from '@/app/view-modes/groups/sameList'
import { columnsNamed, namesOf, reordered, sameColumns } from '@/app/view-modes/table/columnLists'
import type { TableColumn } from '@/app/view-modes/table/tableHost'
import type { Attribute } from '@/services/records'
import { fieldNameOrder } from '../fieldNameOrder'
import type { WrappedView } from '../host/WrappedView'
import { NamedAttributeGroup } from '../NamedAttributeGroup'

/** More columns than this show only when they are chosen. */
const MOST_UNASKED = 20

type Fields = Pick<WrappedView, 'getModelStore' | 'getGroupTypeStore'>

/** What a card tells of itself, in the dress of a field. Its id is its type, which no stored field has. */
const builtIn = (type: string, name: string) =>
  ({ type, id: type, name, container: '', is_dynamic: true }) as unknown as Attribute

function gather(view: Fields): NamedAttributeGroup[] {
  const fields = live(view.getModelStore()).getAttributesFromModels(
    ({ type }) => !services.attributeTypes.get(type)?.decorative,
  )
  const contexts = live(view.getGroupTypeStore()).asAttributes()
  const own = [builtIn('__project__', _('Workspace')), builtIn('__state__', _('State'))]
  const groups = new Map<string, NamedAttributeGroup>()
  for (const field of [...fields, ...contexts, ...own]) {
    const name = own.includes(field) ? field.type : field.name
    if (!groups.has(name)) groups.set(name, new NamedAttributeGroup(name, [], field.name))
    groups.get(name)!.push(field)
  }
  return [...groups.values()]
}

const columnOf = (group: NamedAttributeGroup): TableColumn => ({
  id: group.name,
  name: group.name,
  label: group.label ?? group.name,
  fields: group.toArray(),
  fieldsOf: (card, ids) => group.getCardAvailableAttributes(card, ids),
  sourceOf(field) {
    const { group_type, model, project, owner } = group.getAttrSource(field)
    return [group_type, model, project, owner].filter(Boolean).join(' - ')
  },
})

/** The columns of a view that spans workspaces: one for each name. The choice among them changes only when the user changes it. */
export function useNamedColumns(view: () => Fields, source: CardSource) {
  const stored = computed(() => source.option('visible_attributes') as string[] | null | undefined)
  const store = (names: string[]) => source.setOption('visible_attributes', names)

  /** In the order of the alphabet. */
  const available = computed<readonly TableColumn[]>((former) => {
    // Other cards bring other fields.
    live(source.cards)
    const compare = fieldNameOrder()
    const groups = gather(view()).sort((a, b) => compare(a.name, b.name))
    return sameColumns(former, groups.map(columnOf))
  })
  const names = () => stored.value ?? (available.value.length > MOST_UNASKED ? [] : namesOf(available.value))

  return {
    available,
    shown: computed<readonly TableColumn[]>((former) =>
      sameList(former, columnsNamed(available.value, names())),
    ),
    isShown: (name: string) => names().includes(name),
    toggle: (name: string) => store(toggled(names(), name)),
    showLast: (name: string) => store([...names().filter((other) => other !== name), name]),
    move: (moved: string[]) => store(reordered(names(), moved)),
    showAll: () => store(namesOf(available.value)),
    hideAll: () => store([]),
  }
}
