import { computed, shallowRef, watch, type Ref } from 'vue'
import { latest } from '@/app/common/latest'
import { write } from '@/app/common/records/write'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import type { Project } from '@/services/records'
import type { TileLook } from './startTiles'

type LibraryTemplate = Project & TileLook

/** The templates of one organisation, else of those in focus. Absent while they load. */
export function useOrgTemplates(org: () => { id: number } | undefined): Ref<LibraryTemplate[] | undefined> {
  const { appContext, template_libraryService } = useServices()
  const templates = shallowRef<LibraryTemplate[]>()
  const newest = latest()
  const ids = computed(() => {
    const named = org()
    return named ? [named.id] : live(appContext).organizations.map(([{ id }]) => id)
  })

  /** A failure has been reported, and leaves the templates of the others. */
  const load = (org_id: number) =>
    write<LibraryTemplate[]>({ send: template_libraryService.list_from_org.prepare({ org_id }).get }).catch(
      () => [],
    )

  watch(
    () => ids.value.join(),
    async () => (templates.value = (await newest(Promise.all(ids.value.map(load)))).flat()),
    { immediate: true },
  )
  return templates
}
