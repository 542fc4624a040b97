/*
 * Turns the name of a view mode, or the mode kept in a view, into a descriptor from
 * cardsViewModes, and offers some helpers of boards and lists through the same service.
 */
import { Injectable } from '@/app/registry'
import { getBoardBasicHotkeys } from '@/app/view-modes/groups/useCardSelector'
import { useDragScroll } from '@/app/view-modes/groups/useDragScroll'
import { isUngroupedVisible } from '@/app/view-modes/groups/useLevel'
import type { View } from '@/services/records'
import type { CardsViewModeDescriptor } from './modes/cardsViewModes'

declare module '@/app/registry' {
  interface Services {
    cardsViewsUtils: CardsViewsUtils
  }
}

export class CardsViewsUtils extends Injectable('cardsViewModes') {
  readonly isUngroupedVisible = isUngroupedVisible
  readonly getBoardBasicHotkeys = getBoardBasicHotkeys
  readonly activateViewScroll = useDragScroll

  /** Without a name, the dashboard. A mode that is not known shows nothing. */
  getViewMode(name?: string | null): CardsViewModeDescriptor {
    // `checklist` is looked up as `list`. It takes `||` rather than `??` so that an empty name,
    // like null, leads to `report` instead of being searched for as it stands.
    const known = name === 'checklist' ? 'list' : name || 'report'
    return this.cardsViewModes.get().find((mode) => mode.name === known) ?? { name: '', title: '' }
  }

  getViewModeFromView(view: Partial<Pick<View, 'mode'>>): CardsViewModeDescriptor {
    return this.getViewMode(view.mode)
  }
}
