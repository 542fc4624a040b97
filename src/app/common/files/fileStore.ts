import { withServices } from '@/app/registry'
import type { Id } from '@/services/records'
import { Store } from '@/store'

declare module '@/app/registry' {
  interface Services {
    fileStore: FileStore
  }
}

/** A file as galleries show it: of the server, of another service, or picked here and not uploaded yet. */
export interface FileRecord {
  /** Made up by the store for what the server does not know. */
  id: Id
  name: string
  url?: string
  mimetype?: string | null
  /** Kept by another service, which alone can show it. */
  external?: boolean
  /** The picked file. */
  file?: File
  caption: string
  fileTypeIcon: string
}

/** What may be put into a file store. */
export type FileEntry = File | Partial<FileRecord>

/** The files that a screen shows; each screen has an instance of its own. */
export class FileStore extends withServices(Store<FileRecord>, 'fileTypes') {
  override typeName = 'file'
  override enableLocalStorage = false

  override format(entry: FileRecord | File): FileRecord {
    const record =
      entry instanceof File
        ? { file: entry, name: entry.name, mimetype: entry.type }
        : // Without an id it is the owner's own entry, which must not get one from here.
          entry.id === undefined
          ? { ...entry }
          : entry
    const icon = this.fileTypes.find(([pattern]) => pattern.test(record.mimetype ?? ''))?.[1]
    return Object.assign(record, { caption: record.name, fileTypeIcon: icon ?? 'fa-file-o' }) as FileRecord
  }

  queryByMimetype(pattern: RegExp) {
    return this.query(({ mimetype }) => !!mimetype && pattern.test(mimetype))
  }
}
