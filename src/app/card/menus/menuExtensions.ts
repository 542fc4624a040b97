import { ExtensionList } from '@/app/common/extensionList'
import type { AddedMenuItem } from '@/app/common/menu/addedItems'
import type { Card, Project } from '@/services/records'

export interface FilterShortcut {
  name: string
  title: string
  /** What it adds to the filter. */
  query: string
  enabled?: (project: Project) => boolean
}

/** What plug-ins add to the actions of a card. */
export const cardActionMenuActions = new ExtensionList<AddedMenuItem<Card>[]>(() => [])

/** What plug-ins add to the ready-made filters of a workspace. */
export const boardFiltersShortcuts = new ExtensionList<FilterShortcut[]>(() => [])
