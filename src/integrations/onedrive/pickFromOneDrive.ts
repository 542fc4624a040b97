/*
 * Opens OneDrive's picker and turns the chosen items into the form that the application's file
 * sources share. The client id serves twice: as the key of the script and as an option when the
 * picker opens.
 */
import type { PickedFile } from '@/app/common/files/fileProviders'
import { services } from '@/app/registry'
import { pickerScripts } from '@/links'
import { PickerScript } from '../pickerScript'

declare module '@/app/main/session/config' {
  interface ServerConfig {
    office365_client_id?: string | null
  }
}
declare global {
  interface Window {
    OneDrive?: {
      open(options: {
        clientId?: string | null
        action: 'share'
        multiSelect: boolean
        advanced: { redirectUri: string }
        success(answer: { value: DriveItem[] }): void
      }): void
    }
  }
}

interface DriveItem {
  name: string
  webUrl?: string | null
  '@microsoft.graph.downloadUrl': string
  /** Folders have none. */
  file?: { mimeType?: string }
}

export const oneDriveScript = new PickerScript({
  src: pickerScripts.oneDrive,
  api: () => window.OneDrive,
  key: () => services.config.office365_client_id,
})

/**
 * An empty or missing web address falls back to the download address. An item without file
 * details, such as a folder, gets a type of null.
 */
const asFile = (item: DriveItem): PickedFile => ({
  name: item.name,
  url: item.webUrl || item['@microsoft.graph.downloadUrl'],
  mimetype: item.file?.mimeType || null,
})

export async function pickFromOneDrive(finish: (files: PickedFile[]) => void): Promise<void> {
  // Without the script's API nothing opens and finish is not called.
  const oneDrive = await oneDriveScript.need()
  oneDrive?.open({
    clientId: services.config.office365_client_id,
    action: 'share',
    multiSelect: true,
    advanced: { redirectUri: services.baseUrl.absolute('/login/office365/filepicker') },
    success: ({ value }) => finish(value.map(asFile)),
  })
}
