/*
 * Builds the menu that picks the category of the logs view and tells which one is in force. The
 * choice is kept as `logsTypeId` in the view mode options, and the categories are those of the
 * board's project, sorted by name. Entries and default both come from that sorted list, so the
 * default is the first entry of the menu.
 */
import type { RangeChoice } from '@/app/common/dates/dateFormatter'
import { combinedWatch, type MenuItemSpec, type MenuSpec, type MenuWatch } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { live } from '@/app/live'
import type { StoredLogType } from '@/app/project/projectLogTypeStore'
import { Injectable } from '@/app/registry'

declare module '@/app/registry' {
  interface Services {
    logTypesMenuFactory: LogTypesMenuFactory
  }
}

declare module '@/app/project/board/boardScope' {
  interface ViewModeOptions {
    logsTypeId?: number
    /** Absent: the last 30 days. */
    logsDateRange?: RangeChoice
  }
}

/** Which category the logs view shows. */
export class LogTypesMenuFactory extends Injectable('boardContext', 'projectLogTypeStore') {
  get(): MenuSpec {
    return {
      config: () => () => this.getItems(),
      options: { title: _('Filter by category...'), watch: this.watch() },
    }
  }

  watch(): MenuWatch {
    return combinedWatch(this.projectLogTypeStore)
  }

  getItems(): MenuItemSpec[] {
    return this.getTypes().map(({ id, name }) => ({
      label: name,
      // Compared with the category in force and not with the stored id, so the default is marked
      // too.
      selected: () => this.getChosen()?.id === id,
      action: () => void this.boardContext.getViewModeOptions().update('logsTypeId', id),
    }))
  }

  /** The first, unless the view names another that still exists. To store that would make the view unsaved. */
  getChosen(): StoredLogType | undefined {
    const [all, { logsTypeId }] = [this.getTypes(), this.boardContext.getViewModeOptions()]
    // Undefined if the project has no categories.
    return all.find(({ id }) => id === logsTypeId) ?? all.at(0)
  }

  private getTypes(): StoredLogType[] {
    const project = this.boardContext.getProject()
    return live(this.projectLogTypeStore).scopedByProject(project).query().sortBy('name').toArray()
  }
}
