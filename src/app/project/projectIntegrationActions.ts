/*
 * Activates, changes and removes an organisation's integration in one workspace, and stores the
 * result once the server has answered. Two ids are in play: the server knows an integration by its
 * `instance_id`, while the store keeps one record for each workspace under an id of its own.
 * Activating and removing can change the fields of the workspace, so both load it again
 * afterwards. `tried` links repeated calls of `activate` whose earlier answers did not arrive.
 */
import { foundIn, sendOnce, sendRemoval } from '@/app/common/records/sendOnce'
import { atLeast, ifChanged, write } from '@/app/common/records/write'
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
  /** What was chosen while no answer came. */
  private readonly tried = new Map<string, Options[]>()

  activate(
    project: { id: number },
    integration: Pick<OrgIntegration, 'id'>,
    options: Options,
  ): Promise<ProjectIntegration> {
    const { activate_integration, list_integrations, update_integration } = this.project_integrationsService
    const values = { project_id: project.id, instance_id: integration.id, options }
    // The blank keeps the pairs apart: 1 and 23 would otherwise read the same as 12 and 3.
    const of = `${project.id} ${integration.id}`
    // Read before the present options are added, so it holds earlier attempts only.
    const tried = this.tried.get(of) ?? []
    this.tried.set(of, [...tried, options])
    const send = sendOnce(activate_integration.prepare(values).post, {
      makes: 'integration of a workspace',
      of,
      find: foundIn<ProjectIntegration>(list_integrations(project.id).get, { id: integration.id }),
      // Somebody else may have been quicker: what they have chosen stays.
      update: (made) => {
        // Suppose an earlier attempt sent `{ a: 1 }` and this one sends `{ a: 2 }`. If the server
        // has a = 1, that was our own attempt, and 2 replaces it. If it has a = 3, somebody else
        // chose it, so 3 stays and our options only fill in what is lacking.
        const chosen = tried.some((sent) => atLeast(sent)(made.options))
          ? options
          : { ...options, ...made.options }
        return update_integration.prepare({ ...values, options: chosen }).put
      },
    })
    const save = (answer: ProjectIntegration) => {
      // Happens only on success. After a failure the entry stays, so that the next attempt can
      // recognise its own earlier options.
      this.tried.delete(of)
      const stored = this.projectIntegrationStore.upsert({
        ...answer,
        id: integration.id,
        project_id: project.id,
      })
      // It may have brought fields along.
      void this.projectStoreLoader.get.load(project.id)
      return stored
    }
    return write({ send, save })
  }

  update({ id, project_id, instance_id }: ProjectIntegration, options: Options): Promise<ProjectIntegration> {
    const request = this.project_integrationsService.update_integration.prepare({
      ...pathOf({ project_id, instance_id }),
      options,
    })
    const save = (answer: ProjectIntegration) => {
      // The ids go over those of the answer, so the record already in the store is the one that
      // changes.
      return this.projectIntegrationStore.upsert({ ...answer, id, project_id, instance_id })
    }
    const { get } = this.project_integrationsService.list_integrations(project_id)
    // In the server's list an integration goes by its instance id, not by the id of the stored
    // record.
    return write({ send: request.put, lookUp: ifChanged(get, { id: instance_id, options }), save })
  }

  remove(integration: ProjectIntegration): Promise<void> {
    const path = pathOf(integration)
    const request = this.project_integrationsService.remove_integration.prepare(path)
    const save = () => {
      this.projectIntegrationStore.removeAll({ id: integration.id })
      // The model of the workspace may not be in memory, and then there are no fields to take out.
      const model = this.cardModelStore.tryGet(`project${path.project_id}`)
      if (model) this.cardModelStore.removeAttributesFromIntegration(model)
      // Only the server knows which fields went with it.
      void this.projectStoreLoader.get.load(path.project_id)
    }
    return write({ send: sendRemoval(request.delete), save })
  }
}

/**
 * The `!` checks nothing at run time: callers have to pass records with both ids, as `format` of
 * the store leaves them.
 */
const pathOf = ({ project_id, instance_id }: Pick<ProjectIntegration, 'project_id' | 'instance_id'>) => ({
  project_id: project_id!,
  instance_id: instance_id!,
})
