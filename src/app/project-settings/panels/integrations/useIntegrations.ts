/*
 * Computes what a workspace uses and what it could still add from live stores, so both lists
 * follow later changes. The organisation's integrations are requested just for somebody who may
 * edit, and a change of that right starts the loading again.
 */
import { computed, watch, type Ref } from 'vue'
import { useLoadingOnline } from '@/app/common/panels'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import type { Project } from '@/services/records'
import { integrationsOf } from '../shared/integrationsOf'

/** What a workspace uses, and what it could: first the organisation's integrations, then kinds that it has none of. */
export function useIntegrations(project: Project, isEditable: Readonly<Ref<boolean>>) {
  const { integrationStore, integrationTypeStore, projectIntegrationStore } = useServices()

  const loading = useLoadingOnline(() =>
    Promise.all([
      projectIntegrationStore.loader().loadAll(project),
      integrationTypeStore.loader().loadAll(),
      isEditable.value && integrationStore.loader().loadAllForProject(project),
    ]),
  )

  watch(isEditable, () => loading.load())

  const active = computed(() => live(projectIntegrationStore).scopedByProject(project).query().toArray())
  const available = computed(() => {
    // Empty until everything is loaded: if the kinds arrived first, one that the organisation has
    // activated would be offered as if it had none.
    const lines = loading.state === 'loaded' ? integrationsOf(project.owner, { has_hooks: true }) : []
    return lines.filter(({ id }) => !active.value.some(({ instance_id }) => instance_id === id))
  })
  return { loading, active, available }
}
