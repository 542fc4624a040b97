/*
 * Looks up at most twenty cards for the "my tasks" list and remembers which workspaces the user
 * wants to see there. The choice is kept in the user's preferences under one key for all
 * organisations, and the computed values derive the current ids and workspaces from it. A search
 * reads those ids when it starts, and its result lands in `cards`. `choose` stores a new choice,
 * empties the list and starts the search again.
 */
import { computed, shallowRef } from 'vue'
import { loadGroupsOf } from '@/app/cross-project-views/loadGroupsOf'
import { useLoading } from '@/app/common/panels/useLoading'
import { live } from '@/app/live'
import { services } from '@/app/registry'
import type { Card, FilterScope, Project } from '@/services/records'

export const cardsFilter = '@me state!=finished'
const LIMIT = 20

/** By organisation, or 0 outside one: the ids of the chosen workspaces, or null for all. */
type InboxProjects = Record<number, number[] | null | undefined>

export const getFilterScope = (orgId: number | null): FilterScope[] | null =>
  orgId ? [['org', orgId]] : null

/** The user's unfinished cards, in the workspaces that they have chosen for this organisation. */
export function useMyTasks(orgId: number | null) {
  const { cardStore, currentUser, currentUserAppParams, projectStore } = services
  const focusKey = orgId ?? 0
  const stored = computed(() => {
    // `get` is a plain read, so this is what makes the computed value run again when the user
    // record is touched.
    live(currentUser)
    return currentUserAppParams.get<InboxProjects>('inboxProjects', {})
  })
  const chosenIds = computed(() => stored.value[focusKey] ?? null)
  // An id that the store does not know becomes an empty array, which `flatMap` drops. Null stays
  // null and still means all workspaces.
  const cardsProjects = computed(
    () => chosenIds.value?.flatMap((id) => projectStore.tryGet(id) ?? []) ?? null,
  )

  /** Null while they are looked for. */
  const cards = shallowRef<Card[] | null>(null)

  async function findCards(ids: number[] | null): Promise<Card[]> {
    // An empty choice finds nothing and needs no search. Null must not end here, as it stands for
    // all workspaces.
    if (ids?.length === 0) return []
    const scopes: FilterScope[] | null = ids ? [['projects', ...ids]] : getFilterScope(orgId)
    const found = await cardStore.loader().search(cardsFilter, scopes, LIMIT)
    await loadGroupsOf(found)
    return found
  }

  const loading = useLoading(
    () => findCards(chosenIds.value),
    (found) => (cards.value = found),
  )

  function choose(projects: Project[], allSelected = false): void {
    const ids = allSelected ? null : projects.map(({ id }) => id)
    // The choices for other organisations are spread in first, because the preference is stored as
    // a whole.
    currentUserAppParams.set('inboxProjects', { ...stored.value, [focusKey]: ids })
    cards.value = null
    void loading.load()
  }

  return { cards, loading, cardsProjects, choose }
}
