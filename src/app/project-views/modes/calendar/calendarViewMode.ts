/*
 * Describes the calendar mode of a board and the menu that chooses which date fields it shows. The
 * choice is stored as a list of ids, and `activeDateFields` turns it into fields, of which at
 * least one remains as long as the board has any. The menu refuses to turn off the last one and
 * shows a warning instead, which lasts until another toggle succeeds or the menu is configured
 * again.
 */
import { shallowRef } from 'vue'
import { lazy } from '@/app/common/lazy'
import { combinedWatch, valueWatch, type MenuItemSpec, type MenuSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { BoardNavView } from '@/app/project/board/bar/cardTools'
import { services } from '@/app/registry'
import { calendar } from '@/app/view-modes/calendar/mode'
import { addDateFieldItem } from '@/app/view-modes/dates/addDateFieldItem'
import type { Attribute } from '@/services/records'
import type { ViewModeDescriptor } from '../../projectViewModes'
import { modeOptions } from '../modeMenuItems'
import { boardDateFields } from '../timeline/timelineViewMode'

/** All, unless the view names some. When those are gone, the first. */
export function activeDateFields(): Attribute[] {
  const [all, ids] = [boardDateFields(), modeOptions().active_date_attr_ids]
  const chosen = ids ? all.filter(({ id }) => ids.includes(id)) : all
  return chosen.length ? chosen : all.slice(0, 1)
}

function menu(): MenuSpec {
  const { boardContext, boardFilterMenuCommonItems, cardICalendarModal } = services
  const { project, board } = boardContext.top()
  // A ref, so that a watch on `warns` can notice the change.
  const triedLast = shallowRef(false)
  const isActive = ({ id }: Attribute) => activeDateFields().some((field) => field.id === id)
  const warns = () => triedLast.value && activeDateFields().length === 1

  function toggle({ id }: Attribute): void {
    // Keeps the active fields and flips only the toggled one. With 1 and 2 active out of 1, 2 and
    // 3, toggling 2 leaves [1], and toggling 3 gives [1, 2, 3].
    const next = boardDateFields().filter((field) => isActive(field) !== (field.id === id))
    // An empty result is not stored; it only raises the warning.
    triedLast.value = !next.length
    if (next.length)
      modeOptions().update(
        'active_date_attr_ids',
        next.map((field) => field.id),
      )
  }

  const items = (): MenuItemSpec[] => [
    { subheader: _('Show ranges for following date field') },
    { desc: _("You can't disable the last date field."), enabled: warns },
    ...boardDateFields().map((field): MenuItemSpec => ({
      label: field.name,
      checkbox: true,
      value: () => isActive(field),
      toggle: () => toggle(field),
    })),
    ...addDateFieldItem(project),
    ...boardFilterMenuCommonItems.get(),
    { label: '--' },
    {
      label: _('iCalendar feed'),
      icon: 'link',
      offline: false,
      enabled: () => !project.is_public,
      action: () => void cardICalendarModal.open(board),
    },
  ]

  return {
    config() {
      // Clears a warning left over from the last time.
      triedLast.value = false
      return items
    },
    options: { watch: combinedWatch(boardContext.getModelStore(), valueWatch(warns)) },
  }
}

const BoardCalendarView = lazy(() => import('./BoardCalendarView.vue'))

/**
 * The shared calendar mode is spread first, so the properties below win over its own.
 */
export const calendarViewMode = (): ViewModeDescriptor => ({
  ...calendar(),
  component: BoardCalendarView,
  navComponent: BoardNavView,
  color: '#036351',
  category: 'cards',
  filterable: true,
  mobileReadOnly: true,
  menu,
})
