/*
 * Builds the menu for the writes that wait in `offlineSync` and for the files that `unsentFiles`
 * lists as failed. Its watch combines both sources, and the items are built afresh on every run of
 * the config function. The checkbox and the enabled states are functions, so they read the current
 * state when called. Deleting, of refused writes or of a file, goes through a confirmation first.
 */
import { saveFile } from '@/app/common/files/saveFile'
import { unsentFiles, type UnsentFile } from '@/app/common/files/unsentFiles'
import { combinedWatch, valueWatch, type MenuItemSpec, type MenuSpec } from '@/app/common/menu'
import { _, _n } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import { labelLines } from './reportRefused'

declare module '@/app/registry' {
  interface Services {
    syncMenuFactory: SyncMenuFactory
  }
}

/** The menu of the changes that wait for the connection. */
export class SyncMenuFactory extends Injectable('connectivity', 'offlineSync', 'swalService') {
  get(): MenuSpec {
    const watch = combinedWatch(
      this.offlineSync,
      valueWatch(() => unsentFiles.failed().length),
    )
    return { config: () => () => this.getItems(), options: { watch } }
  }

  getItems(): MenuItemSpec[] {
    const { connectivity, offlineSync } = this
    const files = unsentFiles.failed()
    // Two queued writes and one failed file give 3, and so the plural text.
    const count = offlineSync.queue.length + files.length
    const hasRefused = () => offlineSync.refused.length > 0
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
          // Switching it on while online sends at once what already waits; switching it on while
          // offline starts nothing here.
          if (offlineSync.autoSync && !connectivity.offline) void offlineSync.sync()
        },
      },
      {
        label: _('Sync now'),
        // With automatic sync on, this is enabled only if something was refused; offline, it is
        // disabled in any case.
        enabled: () => (!offlineSync.autoSync || hasRefused()) && !connectivity.offline,
        action: () => void offlineSync.sync(),
      },
      { label: _('Delete refused items'), enabled: hasRefused, action: () => this.discardRefused() },
      ...files.map((unsent) => this.fileItem(unsent)),
    ]
  }

  /** Its field may be gone: then it can be had nowhere else. */
  private fileItem(unsent: UnsentFile): MenuItemSpec {
    const discard = () => void this.swalService.confirmDelete(() => unsentFiles.remove(unsent))
    return {
      label: unsent.file.name,
      small: _('Not sent yet'),
      icon: 'download',
      focusOnLoad: false,
      action: () => saveFile(unsent.file),
      buttons: [{ icon: 'bi-x-lg', tooltip: _('Discard'), action: discard }],
    }
  }

  /** Nothing else can take them away: the server may refuse them for good. */
  private discardRefused(): void {
    // Taken before the dialog opens: if `offlineSync.refused` gets a new array meanwhile, the one
    // whose labels were shown is still the one discarded.
    const { refused } = this.offlineSync
    void this.swalService.confirmDelete(null, labelLines(refused), () => this.offlineSync.discard(refused))
  }
}
