import { computed, shallowRef } from 'vue'
import type { FileRecord } from '@/app/common/files/fileStore'
import { latest } from '@/app/common/latest'
import { quietly } from '@/app/common/records/write'
import { live } from '@/app/live'
import { services } from '@/app/registry'
import { useModeLoad } from '../modes/sheet/useModeLoad'

declare module '@/app/project/board/boardScope' {
  interface ViewModeOptions {
    /** What the files view searches for. */
    filter?: string
  }
}

/** Guests may not list the files of the workspace: they see those on the cards that their link has brought. */
function filesOnCards(search: string): FileRecord[] {
  const { boardContext, cardStore } = services
  const files = live(cardStore)
    .scopedByProject(boardContext.getProject())
    .query()
    .toArray()
    .flatMap(({ attributes }) => attributes.filter(({ type }) => type === 'files'))
    .flatMap(({ value }) => (value ?? []) as FileRecord[])
    .filter(({ name }) => name.toLowerCase().includes(search.toLowerCase()))
  return [...new Map(files.map((file) => [file.id, { ...file }])).values()]
}

/** The files of the open workspace that the view searches for. A failed request leaves them as they are. */
export function useBoardFiles() {
  const { boardContext, project_filesService } = services
  const scope = boardContext.top()
  const search = () => scope.viewModeOptions.filter
  const listed = shallowRef<FileRecord[]>([])
  const newest = latest()

  async function fetch(): Promise<void> {
    const request = project_filesService.list_files.prepare({
      project_id: scope.project.id,
      search: search(),
    })
    listed.value = await newest(quietly<FileRecord[]>(request.get))
  }

  const files = computed(() => (scope.shareMode ? filesOnCards(search() ?? '') : listed.value))
  return { files, ...useModeLoad(() => [scope.viewModeOptions, search()], fetch) }
}
