/*
 * Adds icons for Google's documents, spreadsheets and presentations, and offers Google Drive as a
 * source of files. No script is preloaded here: picking a file starts that.
 */
import { _ } from '@/app/common/translation'
import { module } from '@/app/registry'
import { pickFromGoogleDrive } from './pickFromGoogleDrive'
import './picker.css'

export default module('google-integration').run(({ fileProviders, fileTypes }) => {
  fileTypes.push(
    [/^application\/vnd\.google-apps\.document$/i, 'fa-file-word-o'],
    [/^application\/vnd\.google-apps\.spreadsheet$/i, 'fa-file-excel-o'],
    [/^application\/vnd\.google-apps\.presentation$/i, 'fa-file-powerpoint-o'],
  )
  fileProviders.push(() => [
    { label: _('Attach from Google Drive'), requireAuth: true, execute: pickFromGoogleDrive },
  ])
})
