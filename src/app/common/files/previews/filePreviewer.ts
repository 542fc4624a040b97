/*
 * Picks the dialog for a file by its mimetype. `canPreview` and `open` both rely on `previewOf`,
 * so they agree on what can be shown, and `open` does nothing for the rest.
 */
import { Injectable } from '@/app/registry'
import type { FileRecord, FileStore } from '../fileStore'
import { openLightbox } from '../modals'

declare module '@/app/registry' {
  interface Services {
    filePreviewer: FilePreviewer
  }
}

type Preview = (file: FileRecord, store?: FileStore) => unknown

const images = /^image\//i

/** Shows files within the application, where it can. */
export class FilePreviewer extends Injectable('pdfModal', 'videoModal') {
  /**
   * The first pattern that fits counts. `url!` and `mimetype!` hold because `previewOf` has
   * checked the address and the pattern has matched the type.
   */
  private readonly previews: [mimetype: RegExp, open: Preview][] = [
    [images, (file, store) => openLightbox(this.picturesOf(store) ?? [file], file)],
    [/^video\//i, ({ url, mimetype }) => this.videoModal.open(url!, mimetype!)],
    [/^application\/pdf$/i, ({ url }) => this.pdfModal.open(url!)],
  ]

  canPreview(file: FileRecord): boolean {
    return !!this.previewOf(file)
  }

  /** `store` holds the pictures that can be leafed through from this one. */
  open(file: FileRecord, store?: FileStore): void {
    this.previewOf(file)?.(file, store)
  }

  /**
   * Undefined without a store, which makes the caller fall back to the clicked picture alone.
   * External pictures and those without an address are left out.
   */
  private picturesOf(store?: FileStore): FileRecord[] | undefined {
    return store
      ?.queryByMimetype(images)
      .filter((file) => this.canPreview(file))
      .toArray()
  }

  private previewOf({ external, mimetype, url }: FileRecord): Preview | undefined {
    if (external || !url) return
    return this.previews.find(([pattern]) => pattern.test(mimetype ?? ''))?.[1]
  }
}
