/*
 * Registers what the application shares, from dialogs and dates to files, jobs and menus, under
 * the names by which other code asks for it. Classes go in through `service`, functions that build
 * or hand over a value through `factory`. The string counts, not the import: `Jobs` asks for
 * `swalService` and thereby gets `AlertDialogs`, and `screensize` and `prettyMenuRenderQueue`
 * differ from the names of what they hold. Renaming a key therefore means changing those who ask
 * for it, too.
 */
import { module } from '@/app/registry'
import { AlertDialogs } from './alerts/swalService'
import { BrowserPopup, listenToPopups, WebBrowserPopup } from './browser/browserPopup'
import { BrowserCamera, Camera } from './browser/camera'
import { customSerializer } from './vql/customSerializer'
import { DateFormatter } from './dates/dateFormatter'
import { deviceDetector } from './browser/deviceDetector'
import { DocumentTitle } from './browser/documentTitleService'
import { domToCanvas } from './browser/domToCanvas'
import { Dropdown } from './drops/dropdown'
import { MenuDropdown } from './drops/menuDropdown'
import { WindowResize } from './drops/windowResize'
import { makeExportFormats } from './jobs/exportFormats'
import { FileBase64Converter } from './files/FileBase64Converter'
import { makeFileProviders } from './files/fileProviders'
import { FilePreviewer } from './files/previews/filePreviewer'
import { FileStore } from './files/fileStore'
import { cameraModal, fileSelectModal, pdfModal, videoModal } from './files/modals'
import { refuseStrayFiles } from './files/refuseStrayFiles'
import { makeFileTypes } from './files/fileTypes'
import { fetchMissingPictures } from './files/missingPictures'
import { processingStatus } from './forms/processingStatus'
import { Jobs } from './jobs/jobs'
import { renderQueue } from './menu/renderQueue'
import { screenSize } from './browser/screenSize'
import { iCalendarModal, shareEmbedModal } from './sharing/modals'
import { makeSpecialDateRanges } from './dates/specialDateRanges'
import { StylesheetService } from './colors/stylesheetService'
import { translation } from './translation'
import { UUIDGenerator } from './browser/UUIDGenerator'
import { followKeyboard } from './browser/visibleArea'
import { VqlUtils } from './vql'

/**
 * Where a ready function is the service itself, as with `cameraModal`, an arrow function wraps it;
 * passed bare, it would be taken for the factory, which `makeFileTypes` is meant to be.
 * `waitForAsyncDownload` hands out a method of `jobs` on its own, which works because
 * `waitForDownload` is an arrow function and keeps its `this`. `mendEnglish` is started without
 * waiting for it, and its failure is swallowed so that it causes no unhandled rejection.
 */
export default module('common')
  .factory('translation', () => translation)
  .service('swalService', AlertDialogs)
  .service('dateFormatter', DateFormatter)
  .factory('specialDateRanges', makeSpecialDateRanges)
  .service('jobs', Jobs)
  .factory('processingStatus', () => processingStatus)
  .factory('waitForAsyncDownload', ({ jobs }) => jobs.waitForDownload)
  .service('browserPopup', BrowserPopup)
  .service('webBrowserPopup', WebBrowserPopup)
  .config(listenToPopups)
  .service('camera', Camera)
  .service('browserCamera', BrowserCamera)
  .factory('cameraModal', () => cameraModal)
  .factory('fileSelectModal', () => fileSelectModal)
  .factory('iCalendarModal', () => iCalendarModal)
  .factory('shareEmbedModal', () => shareEmbedModal)
  .service('stylesheetService', StylesheetService)
  .service('documentTitleService', DocumentTitle)
  .factory('exportFormats', makeExportFormats)
  .factory('fileProviders', makeFileProviders)
  .factory('fileTypes', makeFileTypes)
  .store('fileStore', FileStore)
  .service('filePreviewer', FilePreviewer)
  .run(({ translation }) => void translation.mendEnglish().catch(() => {}))
  .run(refuseStrayFiles)
  .run(fetchMissingPictures)
  .run(followKeyboard)
  .factory('pdfModal', () => pdfModal)
  .factory('videoModal', () => videoModal)
  .service('vqlUtils', VqlUtils)
  .factory('customSerializer', () => customSerializer)
  .factory('deviceDetector', () => deviceDetector)
  .factory('domToCanvas', () => domToCanvas)
  .factory('FileBase64Converter', () => FileBase64Converter)
  .factory('UUIDGenerator', () => UUIDGenerator)
  .factory('screensize', () => screenSize)
  .service('optimizedWindowResize', WindowResize)
  .service('dropdown', Dropdown)
  .service('menuDropdown', MenuDropdown)
  .factory('prettyMenuRenderQueue', () => renderQueue)
