/*
 * Builds the timeline mode for views across workspaces, with a menu for its options. The menu
 * offers one checkbox for each name of a date field, then the display options and the timeline's
 * actions. It keeps its own copy of the options: each choice updates that copy and passes the
 * whole of it to `onChange`, so choices add up even before the view comes back changed.
 */
import { shallowRef } from 'vue'
import { lazy } from '@/app/common/lazy'
import { combinedWatch, type MenuItemSpec, type MenuSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { addDateFieldItem } from '@/app/view-modes/dates/addDateFieldItem'
import { timeline } from '@/app/view-modes/timeline/mode'
import { timelineActionItems } from '@/app/view-modes/timeline/timelineMenuItems'
import type { WrappedView } from '../host/WrappedView'
import type { NamedAttributeGroup } from '../NamedAttributeGroup'
import type { CardsViewModeDescriptor, ModeOptions } from './cardsViewModes'

/** Where the fields of a name come from, if that is worth saying. */
function sourceOf(named: NamedAttributeGroup): { small?: string; help?: string } {
  const fields = named.toArray()
  const nb = fields.length
  if (nb > 1)
    return {
      small: `(${nb})`,
      help: _('Gathering {nb} fields with this name from different sources', { nb }),
    }
  // The list is not empty here, as a group is made only for a name that some field has. A single
  // field shows its model only if `model_is_base` is set.
  return fields[0].model_is_base ? { small: `(${fields[0].model_name})` } : {}
}

function menu(view: WrappedView, onChange: (options: ModeOptions) => void): MenuSpec {
  // The menu stays open while the view that it was made for is replaced.
  const options = shallowRef(view.getModeOptions())
  // The copy is replaced before `onChange` runs. From `{}`, choosing Start and then ungrouped
  // cards passes on `{ activeDateAttrName: 'Start' }`, then the same with `showUngroupedCards:
  // true`.
  const set = (name: string, value: unknown) =>
    onChange((options.value = { ...options.value, [name]: value }))

  const tick = (label: string, name: string, offline: boolean): MenuItemSpec => ({
    label,
    offline,
    checkbox: true,
    // An option that was never stored counts as off.
    value: () => !!options.value[name],
    toggle: () => set(name, !options.value[name]),
  })

  function fieldItems(): MenuItemSpec[] {
    const all = view.getAvailableDateAttributes()
    if (!all.length) return []
    // The menu's own choice comes first; the view is asked only when no group has that name. Both
    // search `all`, so the result can be compared by identity below.
    const active = () =>
      all.find(({ name }) => name === options.value.activeDateAttrName) ?? view.getActiveDateAttributes(all)
    return [
      { subheader: _('Show ranges for following date field') },
      ...all.map((named): MenuItemSpec => ({
        ...sourceOf(named),
        label: named.name,
        checkbox: true,
        value: () => named === active(),
        // Toggling the active field does nothing, so the choice can move to another field but not
        // be cleared.
        toggle: () => named === active() || set('activeDateAttrName', named.name),
      })),
    ]
  }

  const items = (): MenuItemSpec[] => [
    ...fieldItems(),
    ...addDateFieldItem(view.getProject()),
    { label: '--' },
    tick(_('Show ungrouped cards'), 'showUngroupedCards', true),
    { label: '--' },
    tick(_('Hide empty groups when filtering'), 'hideEmptyGroups', false),
    ...timelineActionItems(view.getProject()?.title ?? view.name, view.getBoard()),
  ]
  // `config` returns the function itself, not a list, so that each call builds the items from the
  // fields and options of that moment.
  return { config: () => items, options: { watch: combinedWatch(view.getModelStore()) } }
}

const CardsViewTimeline = lazy(() => import('./CardsViewTimeline.vue'))
const CardsViewNavTimeline = lazy(() => import('../nav/CardsViewNavTimeline.vue'))

export const timelineMode = (): CardsViewModeDescriptor => ({
  ...timeline(),
  component: CardsViewTimeline,
  navComponent: CardsViewNavTimeline,
  category: 'plan',
  menu,
})
