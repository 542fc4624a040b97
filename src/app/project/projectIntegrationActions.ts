import { Injectable } from '@/app/registry'
import type { OnFailure } from '@/services/apiTypes'
import type { OrgIntegration, ProjectIntegration } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    projectIntegrationActions: ProjectIntegrationActions
  }
}

type Options = ProjectIntegration['options']
type OnIntegration = (integration: ProjectIntegration) => void

/** Switches the integrations of an organisation on and off in a workspace. */
export class ProjectIntegrationActions extends Injectable(
  'cardModelStore',
  'project_integrationsService',
  'projectIntegrationStore',
  'projectStoreLoader',
) {
  activate(
    project: { id: number },
    integration: Pick<OrgIntegration, 'id'>,
    options: Options,
    callback?: OnIntegration,
    errorCallback?: OnFailure,
  ): void {
    this.project_integrationsService.activate_integration
      .prepare({ project_id: project.id, instance_id: integration.id, options })
      .post((answer: ProjectIntegration) => {
        const stored = this.projectIntegrationStore.upsert({ ...answer, project_id: project.id })
        // It may have brought fields along.
        void this.projectStoreLoader.get.load(project.id)
        callback?.(stored)
      }, errorCallback)
  }

  update(
    { id, project_id, instance_id }: ProjectIntegration,
    options: Options,
    callback?: OnIntegration,
    errorCallback?: OnFailure,
  ): void {
    this.project_integrationsService.update_integration
      .prepare({ ...pathOf({ project_id, instance_id }), options })
      .put((answer: ProjectIntegration) => {
        const integration = this.projectIntegrationStore.upsert({ ...answer, id, project_id, instance_id })
        callback?.(integration)
      }, errorCallback)
  }

  remove(integration: ProjectIntegration, callback?: () => void, errorCallback?: OnFailure): void {
    const path = pathOf(integration)
    this.project_integrationsService.remove_integration.prepare(path).delete(() => {
      this.projectIntegrationStore.removeAll({ id: integration.id })
      const model = this.cardModelStore.tryGet(`project${path.project_id}`)
      if (model) this.cardModelStore.removeAttributesFromIntegration(model)
      // Only the server knows which fields went with it.
      void this.projectStoreLoader.get.load(path.project_id)
      callback?.()
    }, errorCallback)
  }
}

const pathOf = ({ project_id, instance_id }: Pick<ProjectIntegration, 'project_id' | 'instance_id'>) => ({
  project_id: project_id!,
  instance_id: instance_id!,
})
