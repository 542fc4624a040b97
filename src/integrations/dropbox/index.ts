/*
 * Offers Dropbox as a source of files and asks for its script to be preloaded.
 */
import { _ } from '@/app/common/translation'
import { module } from '@/app/registry'
import { dropboxScript, pickFromDropbox } from './pickFromDropbox'

export default module('dropbox-integration').run(({ fileProviders }) => {
  fileProviders.push(() => [{ label: _('Attach from Dropbox'), execute: pickFromDropbox }])
  dropboxScript.preload()
})
