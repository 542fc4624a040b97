/*
 * Offers OneDrive as a source of files and asks for its script to be preloaded.
 */
import { _ } from '@/app/common/translation'
import { module } from '@/app/registry'
import { oneDriveScript, pickFromOneDrive } from './pickFromOneDrive'

export default module('office365-integration').run(({ fileProviders }) => {
  fileProviders.push(() => [{ label: _('Attach from OneDrive'), execute: pickFromOneDrive }])
  oneDriveScript.preload()
})
