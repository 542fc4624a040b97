import { write } from '@/app/common/records/write'
import { Injectable } from '@/app/registry'
import type { OrgIntegration, ProjectIntegration } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    projectIntegrationActions: ProjectIntegrationActions
  }
}

type Options = ProjectIntegration['options']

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
  ): Promise<ProjectIntegration> {
    const request = this.project_integrationsService.activate_integration.prepare({
      project_id: project.id,
      instance_id: integration.id,
      options,
    })
    const save = (answer: ProjectIntegration) => {
      const stored = this.projectIntegrationStore.upsert({ ...answer, project_id: project.id })
      // It may have brought fields along.
      void this.projectStoreLoader.get.load(project.id)
      return stored
    }
    return write({ send: request.post, save })
  }

  update({ id, project_id, instance_id }: ProjectIntegration, options: Options): Promise<ProjectIntegration> {
    const request = this.project_integrationsService.update_integration.prepare({
      ...pathOf({ project_id, instance_id }),
      options,
    })
    const save = (answer: ProjectIntegration) => {
      return this.projectIntegrationStore.upsert({ ...answer, id, project_id, instance_id })
    }
    return write({ send: request.put, save })
  }

  remove(integration: ProjectIntegration): Promise<void> {
    const path = pathOf(integration)
    const request = this.project_integrationsService.remove_integration.prepare(path)
    const save = () => {
      this.projectIntegrationStore.removeAll({ id: integration.id })
      const model = this.cardModelStore.tryGet(`project${path.project_id}`)
      if (model) this.cardModelStore.removeAttributesFromIntegration(model)
      // Only the server knows which fields went with it.
      void this.projectStoreLoader.get.load(path.project_id)
    }
    return write({ send: request.delete, save })
  }
}

const pathOf = ({ project_id, instance_id }: Pick<ProjectIntegration, 'project_id' | 'instance_id'>) => ({
  project_id: project_id!,
  instance_id: instance_id!,
})
