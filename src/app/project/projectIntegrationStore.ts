/*
 * Holds the integrations in use, one record per workspace and integration, and loads the list of a
 * workspace from the server. The loader adds the workspace to each answer, because `format` builds
 * the record's id from it and `scopedByProject` finds records by it.
 */
import { withServices } from '@/app/registry'
import type { ProjectIntegration } from '@/services/records'
import { silently, Store, StoreLoader } from '@/store'

/** The integrations of organisations that workspaces use. One that two workspaces use stands here twice. */
export class ProjectIntegrationStore extends Store<ProjectIntegration, ProjectIntegrationStoreLoader> {
  override typeName = 'projectIntegration'
  override enableLocalStorage = false

  override format(integration: ProjectIntegration): ProjectIntegration {
    // Integration 5 in workspace 12 gets the id '5-12' and `instance_id` 5. A record that has an
    // `instance_id` is left alone, or a second pass would make '5-12-12'.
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
  /** The complete list: what it lacks is gone. */
  loadAll(project: { id: number }): Promise<ProjectIntegration[]> {
    return silently(async () => {
      const ofProject = { project_id: project.id }
      const { data } = await this._request(this.project_integrationsService.list_integrations, ofProject)
      const result = this.store.upsertMany(
        (data as ProjectIntegration[]).map((answer) => ({ ...answer, ...ofProject })),
      )
      // The scope protects the records of other workspaces. An empty list from the server clears
      // this workspace.
      this.store.scopedByProject(project).removeAllNotMatching(result)
      return result
    })
  }
}
