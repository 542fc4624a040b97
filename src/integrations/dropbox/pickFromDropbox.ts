/*
 * Opens Dropbox's chooser and turns the chosen files into the form that the application's file
 * sources share.
 */
import type { PickedFile } from '@/app/common/files/fileProviders'
import { services } from '@/app/registry'
import { pickerScripts } from '@/links'
import { PickerScript } from '../pickerScript'

declare module '@/app/main/session/config' {
  interface ServerConfig {
    dropbox_app_key?: string | null
  }
}
declare global {
  interface Window {
    Dropbox?: {
      choose(options: {
        multiselect: boolean
        folderselect: boolean
        success(files: { name: string; link: string }[]): void
      }): void
    }
  }
}

export const dropboxScript = new PickerScript({
  src: pickerScripts.dropbox,
  api: () => window.Dropbox,
  // A function, like the attributes, so the configuration is read when it is called and not on
  // import.
  key: () => services.config.dropbox_app_key,
  attributes: () => ({ id: 'dropboxjs', 'data-app-key': services.config.dropbox_app_key ?? '' }),
})

export async function pickFromDropbox(finish: (files: PickedFile[]) => void): Promise<void> {
  const dropbox = await dropboxScript.need()
  // Without the script's API nothing opens and finish is not called. The promise doesn't wait for
  // the user's choice.
  dropbox?.choose({
    multiselect: true,
    folderselect: false,
    success: (files) => finish(files.map(({ name, link }) => ({ name, url: link }))),
  })
}
