/*
 * Builds the descriptor of the timeline mode, whose menu also picks the date field that ranges are
 * shown for. The choice is stored as an id in the options of the view, and activeDateField turns
 * it into a field that exists. The ticks use that same function, so they agree with it even when
 * nothing is stored.
 */
import { lazy } from '@/app/common/lazy'
import { combinedWatch, type MenuItemSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { live } from '@/app/live'
import { services } from '@/app/registry'
import { addDateFieldItem } from '@/app/view-modes/dates/addDateFieldItem'
import { timeline } from '@/app/view-modes/timeline/mode'
import { timelineActionItems } from '@/app/view-modes/timeline/timelineMenuItems'
import type { Attribute } from '@/services/records'
import type { ViewModeDescriptor } from '../../projectViewModes'
import { modeOptions, optionTick } from '../modeMenuItems'

export const boardDateFields = (): Attribute[] =>
  live(services.boardContext.getModelStore()).getAttributesFromModels({ type: 'date' }).toArray()

/** The first, unless the view names another that still exists. */
export function activeDateField(): Attribute | undefined {
  // With the fields 4 and 9 and a stored 9, the result is 9. Once 9 is deleted it is 4, and the
  // stored id stays as it was. A board without date fields gives undefined.
  const [all, chosen] = [boardDateFields(), modeOptions().get('activeDatesAttrId')]
  return all.find(({ id }) => id === chosen) ?? all.at(0)
}

/**
 * Behaves like a radio button: the choice of another field is what unticks this one.
 */
function fieldTick({ id, name }: Attribute): MenuItemSpec {
  const isChosen = () => activeDateField()?.id === id
  return {
    label: name,
    checkbox: true,
    value: isChosen,
    // Pressing the active field does nothing, so there is no way to have none chosen. That also
    // holds for a first field that is active by default: its id is not stored.
    toggle: () => isChosen() || modeOptions().update('activeDatesAttrId', id),
  }
}

function items(): MenuItemSpec[] {
  const { project, board } = services.boardContext.top()
  return [
    { subheader: _('Show ranges for following date field') },
    ...boardDateFields().map(fieldTick),
    ...addDateFieldItem(project),
    { label: '--' },
    optionTick(_('Show ungrouped cards'), 'showUngroupedCards'),
    ...services.boardFilterMenuCommonItems.get(),
    { label: '--' },
    optionTick(_('Hide empty groups when filtering'), 'hideEmptyGroups'),
    ...timelineActionItems(project.title, board),
  ]
}

const BoardTimelineView = lazy(() => import('./BoardTimelineView.vue'))
const BoardNavViewTimeline = lazy(() => import('./BoardNavViewTimeline.vue'))

export const timelineViewMode = (): ViewModeDescriptor => ({
  ...timeline(),
  component: BoardTimelineView,
  navComponent: BoardNavViewTimeline,
  color: '#036351',
  category: 'cards',
  menu: () => ({
    // Gives the function and not its result, so fields are read anew when the menu calls it. The
    // model store is watched because the list of date fields comes from there.
    config: () => items,
    options: { watch: combinedWatch(services.boardContext.getModelStore()) },
  }),
})
