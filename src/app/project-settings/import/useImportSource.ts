/*
 * Keeps the reactive state of an import, from the choice of an importer to a source that can be
 * imported. Choosing the importer has to come first, because the other two steps take it from the
 * state without a check. That choice may wait for access in a browser window and then load a list
 * of remote projects. After it comes a remote project or a file, and an importer that requires a
 * mapping has the server examine this before the source is set.
 */
import { shallowReactive } from 'vue'
import { useUpload } from '@/app/common/files/upload'
import { latest } from '@/app/common/latest'
import { Dismissed } from '@/app/common/modal'
import { write } from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { useServices } from '@/app/registry'
import type { Discovery, Importer, ImportSource, RemoteProject, SourceField } from './importer'

interface SourceState {
  importer?: Importer
  /** Absent while they load. */
  remoteProjects?: RemoteProject[]
  remoteId?: RemoteProject[0]
  source?: ImportSource
  /** What was found in the source, when the importer needs a mapping. */
  fields?: SourceField[]
}

/** The steps from choosing an importer to knowing what there is to import. */
export function useImportSource(selected: (importer: Importer) => void) {
  const { baseUrl, browserPopup, importersService, swalService } = useServices()
  const { progress, upload } = useUpload()
  const state = shallowReactive<SourceState>({})
  const newest = latest()

  function authorize({ name }: Importer): Promise<unknown> {
    const address = baseUrl.absolute(importersService.authorize.url({ name }))
    // The callback address is a URL with separators of its own, so it is encoded to remain one
    // parameter.
    return browserPopup.open(`${address}?next=${encodeURIComponent(browserPopup.getCallbackUrl())}`)
  }

  /** A window that the user closes never answers: the list stays until access is granted. */
  async function selectImporter(importer: Importer): Promise<void> {
    try {
      if (importer.needs_authorization) await newest(authorize(importer))
      else newest.cancel()
      // Set before the projects load, so the state can hold an importer while its list is still
      // absent.
      state.importer = importer
      if (importer.import_from === 'remote') {
        const send = importersService.list_projects.prepare({ name: importer.name }).get
        state.remoteProjects = await write<RemoteProject[]>({ send })
      }
      // Comes last, when a remote importer's projects are in the state. It is inside the try, so a
      // callback that throws clears the importer too.
      selected(importer)
    } catch (failure) {
      if (failure instanceof Dismissed) void swalService.error(_('An error occured'))
      state.importer = undefined
    }
  }

  async function selectRemote([remote_id, title]: RemoteProject): Promise<void> {
    const { name, require_mapping } = state.importer!
    state.remoteId = remote_id
    if (require_mapping) {
      const send = importersService.discover.prepare({ name, remote_id }).post
      // A failed request becomes undefined and ends in the same reset as an answer with an error,
      // but without the message below.
      const found = await newest(write<Discovery>({ send }).catch(() => undefined))
      if (found?.error) void swalService.error(_('Reading from remote provider failed'))
      if (!found || found.error) return (state.remoteId = undefined)
      state.fields = found.fields
    }
    state.source = { remote_id, title }
  }

  async function selectFile([file]: File[]): Promise<void> {
    const { name, require_mapping } = state.importer!
    // Without a mapping the source is the file itself. Otherwise the file is uploaded now, and the
    // source holds just the id from the answer.
    if (!require_mapping) return void (state.source = { file })
    const found = await upload<Discovery>(importersService.discover.prepare({ name, file }).post)
    if (found?.error) void swalService.error(_('Reading file failed. Check your file format'))
    else if (found)
      Object.assign(state, { fields: found.fields, source: { discover_file_id: found.file_id } })
  }

  return { state, progress, selectImporter, selectRemote, selectFile }
}
