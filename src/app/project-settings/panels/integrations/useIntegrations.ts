import { computed, watch, type Ref } from 'vue'
import { useLoading } from '@/app/common/panels'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import type { IntegrationType, OrgIntegration, Project } from '@/services/records'

/** What a workspace uses, and what it could: first the organisation's integrations, then kinds that it has none of. */
export function useIntegrations(project: Project, isEditable: Readonly<Ref<boolean>>) {
  const { integrationStore, integrationTypeStore, projectIntegrationStore } = useServices()

  const silent = () => {}
  const loading = useLoading(() =>
    Promise.all([
      projectIntegrationStore.loader().loadAll(project, undefined, silent),
      integrationTypeStore.loader().loadAll(undefined, silent),
      isEditable.value && integrationStore.loader().loadAllForProject(project, undefined, silent),
    ]),
  )

  watch(isEditable, () => loading.load())

  const active = computed(() => live(projectIntegrationStore).scopedByProject(project).query().toArray())
  const available = computed((): (OrgIntegration | IntegrationType)[] => {
    if (loading.state !== 'loaded') return []
    const ofOrg = live(integrationStore).scopedByOrg(project.owner).query({ has_hooks: true }).toArray()
    const types = live(integrationTypeStore).query({ has_hooks: true }).toArray()
    return [
      ...ofOrg.filter(({ id }) => !active.value.some(({ instance_id }) => instance_id === id)),
      ...types.filter((type) => !ofOrg.some(({ name }) => name === type.name)),
    ]
  })
  return { loading, active, available }
}
