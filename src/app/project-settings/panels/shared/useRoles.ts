import { computed } from 'vue'
import { reconcileTexts, useLoadingOnline } from '@/app/common/panels'
import { alerted } from '@/app/common/records/write'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import type { OwnerRef, Role } from '@/services/records'
import { mergeRole } from './mergeRole'

/** The roles of an owner, for a panel that edits them. Nothing announces what colleagues change in them. */
export function useRoles(owner: Pick<OwnerRef, 'id' | 'type'>, load: () => Promise<Role[]>) {
  const { roleStore } = useServices()
  const view = roleStore.scopedByOrg(owner)

  const loading = useLoadingOnline(async () => view.removeAllNotMatching(await load()))
  const roles = computed(() => (loading.state === 'loaded' ? live(view).query().sortBy('id').toArray() : []))

  /** A role is saved whole, so the user's changes are laid over what the server holds just before. */
  async function rebase(edited: Role, original: Role): Promise<Role> {
    const stored = (await alerted(load())).find(({ id }) => id === edited.id) ?? original
    const versions = { original, edited, stored }
    await reconcileTexts(versions, ['description'])
    return mergeRole(versions)
  }
  return { loading, roles, rebase }
}
