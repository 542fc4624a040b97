import { withServices } from '@/app/registry'
import type { ProjectIntegration } from '@/services/records'
import { Store, StoreLoader, tell, type OnLoaded, type OnLoadFailure } from '@/store'

/** The integrations of organisations that workspaces use. One that two workspaces use stands here twice. */
export class ProjectIntegrationStore extends Store<ProjectIntegration, ProjectIntegrationStoreLoader> {
  override typeName = 'projectIntegration'
  override enableLocalStorage = false

  override format(integration: ProjectIntegration): ProjectIntegration {
    if (integration.instance_id) return integration
    const { id, project_id } = integration
    return { ...integration, id: `${id}-${project_id}`, instance_id: id as number }
  }

  scopedByProject(project: { id: number }): this {
    return this.scoped({ project_id: project.id })
  }
}

export class ProjectIntegrationStoreLoader extends withServices(
  StoreLoader<ProjectIntegrationStore>,
  'project_integrationsService',
) {
  loadAll(
    project: { id: number },
    callback?: OnLoaded<ProjectIntegration[]>,
    errorCallback?: OnLoadFailure,
  ): Promise<ProjectIntegration[]> {
    const project_id = project.id
    const load = async () => {
      const response = await this._request(this.project_integrationsService.list_integrations, { project_id })
      const integrations = response.data as ProjectIntegration[]
      const result = this.store.upsertMany(integrations.map((answer) => ({ ...answer, project_id })))
      return { result, response }
    }
    return tell(load(), callback, errorCallback)
  }
}
