import { ExtensionList } from '../extensionList'

declare module '@/app/registry' {
  interface Services {
    fileProviders: ReturnType<typeof makeFileProviders>
  }
}

export interface PickedFile {
  name: string
  url: string
  mimetype?: string | null
}

/** A place other than the device from which files can be attached, as links. */
export interface FileProviderSpec {
  label: string
  /** Offered to signed-in users only. */
  requireAuth?: boolean
  execute(
    finishCallback: (files: PickedFile[]) => void,
    progressCallback: (loaded: number, total: number) => void,
  ): unknown
}

/** Filled by the integrations. */
export const makeFileProviders = () => new ExtensionList((): FileProviderSpec[] => [])
