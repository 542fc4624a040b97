import { computed, type ComputedRef } from 'vue'
import { useLoadingOnline } from '@/app/common/panels/useLoadingOnline'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import type { StoredTeam } from '../teamStore'

/** The teams of an organisation: those that are held, and all once the server has listed them. */
export function useTeams(org: () => { id: number }): ComputedRef<StoredTeam[]> {
  const { teamStore } = useServices()
  useLoadingOnline(() => teamStore.loader().loadAll(org()))
  return computed(() => live(teamStore).scopedByOrg(org()).query().toArray())
}
