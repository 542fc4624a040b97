/*
 * Turns a query and an organisation into one reactive list of places to go to, and keeps a
 * selection in it. The selection is stored as a key, from which position and entry are derived, so
 * it stays with its entry when the list is rebuilt.
 */
import { computed, shallowRef, watch } from 'vue'
import type { RouteLocationRaw } from 'vue-router'
import { appEvents } from '@/app/common/appEvents'
import { live } from '@/app/live'
import { isBoardRoute } from '@/app/project/boardLinks'
import { services, useServices } from '@/app/registry'
import { useScreen } from '@/app/screen'
import type { Card, Project } from '@/services/records'

/** A place to go to: a workspace, or a board of one. */
export interface Entry {
  /**
   * The prefix keeps `board-5` apart from `project-5`, as both may be in use.
   */
  key: string
  project: Project
  board?: Card
}

export const targetOf = ({ project, board }: Entry): RouteLocationRaw =>
  board ? services.workspaceLinks.toCard(board, project) : services.workspaceLinks.toProject(project)

/** The boards opened last or, for a query, the workspaces with it in their titles. One of them is selected. */
export function useEntries(query: () => string, org: () => { id: number } | null) {
  const { appContext, projectStore, router } = useServices()
  const recent = shallowRef(appContext.recentlyOpenedBoards)
  useScreen().whenEnded(appEvents.on('recentlyOpenedBoardsUpdated', (boards) => (recent.value = boards)))
  const isInScope = ({ project: { owner } }: Entry) =>
    !org() || (owner.type === 'org' && owner.id === org()!.id)

  function recentBoards(): Entry[] {
    const entries = recent.value.flatMap((board) => {
      const project = live(projectStore).tryGet(board.project_id)
      // A board whose workspace the store does not hold is left out.
      return project ? { key: `board-${board.id}`, project, board } : []
    })
    // The newest is the one that shows.
    const isOnBoard = isBoardRoute(router.currentRoute.value.name)
    // A single entry stays even on a board, so that the list does not become empty.
    return isOnBoard && entries.length > 1 ? entries.slice(1) : entries
  }

  function workspaces(text: string): Entry[] {
    const store = org()
      ? projectStore.scopedForUser().scoped({ is_archived: false })
      : live(appContext).projectStore
    // `text` must be in lower case already, since titles are lowered here and it is not.
    const found = live(store).query(({ title }) => title.toLowerCase().includes(text))
    return found.toArray().map((project) => ({ key: `project-${project.id}`, project }))
  }

  const entries = computed(() =>
    (query() ? workspaces(query().toLowerCase()) : recentBoards()).filter(isInScope),
  )

  const selectedKey = shallowRef<string>()
  const index = computed(() => entries.value.findIndex(({ key }) => key === selectedKey.value))
  // A selected key that is still listed stays; otherwise the first entry takes over, or nothing if
  // the list is empty. Being synchronous, it leaves no moment with a stale key.
  watch(entries, (all) => index.value < 0 && (selectedKey.value = all.at(0)?.key), {
    immediate: true,
    flush: 'sync',
  })

  return {
    entries,
    selectedKey,
    selected: computed(() => entries.value.find(({ key }) => key === selectedKey.value)),
    /** Round and round. */
    selectNext: (step: 1 | -1): void => {
      // With three entries, a step back from 0 gives -1, which `at` reads as the last; a step on
      // from 2 gives 3 % 3 = 0.
      selectedKey.value = entries.value.at((index.value + step) % entries.value.length)?.key
    },
  }
}
