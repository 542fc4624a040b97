import type { MenuItemSpec, MenuSpec } from '@/app/common/menu'
import { _, _n } from '@/app/common/translation'
import { Injectable } from '@/app/registry'

declare module '@/app/registry' {
  interface Services {
    syncMenuFactory: SyncMenuFactory
  }
}

/** The menu of the changes that wait for the connection. */
export class SyncMenuFactory extends Injectable('connectivity', 'offlineSync') {
  get(): MenuSpec {
    return { config: () => () => this.getItems() }
  }

  getItems(): MenuItemSpec[] {
    const { connectivity, offlineSync } = this
    const count = offlineSync.queue.length
    return [
      {
        subheader: _n(
          '{count} item needs to be synchronized',
          '{count} items need to be synchronized',
          count,
          { count },
        ),
      },
      {
        label: _('Sync when connection established'),
        checkbox: true,
        value: () => offlineSync.autoSync,
        toggle: () => {
          offlineSync.autoSync = !offlineSync.autoSync
          if (offlineSync.autoSync && !connectivity.offline) void offlineSync.sync()
        },
      },
      {
        label: _('Sync now'),
        enabled: () => !offlineSync.autoSync && !connectivity.offline,
        action: () => void offlineSync.sync(),
      },
    ]
  }
}
