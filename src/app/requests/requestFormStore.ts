/*
 * Keeps request forms and loads them singly, by id or slug, or as the list of a project or an
 * organisation. The scopes narrow the store by the same two owners that the list methods load for.
 */
import { withServices } from '@/app/registry'
import type { RequestForm } from '@/services/records'
import { Matchers, Store, StoreLoader } from '@/store'

/** The forms by which people outside of a workspace, or its members, create cards in it. */
export class RequestFormStore extends Store<RequestForm, RequestFormStoreLoader> {
  override typeName = 'requestForm'

  scopedByProject(project: { id: number }): this {
    return this.scoped({ project_id: project.id })
  }

  scopedByOrg(org: { id: number }): this {
    // The id is matched together with the type, so an owner of another type with the same number
    // doesn't fit.
    return this.scoped({ owner: Matchers.objMatch({ id: org.id, type: 'org' }) })
  }
}

export class RequestFormStoreLoader extends withServices(
  StoreLoader<RequestFormStore>,
  'organizationsService',
  'project_request_formsService',
  'request_formService',
) {
  /**
   * The form is accessed by its own id; the project's is needed just for the request.
   */
  get = this._getter((access, projectId: number, id: number) =>
    access(id, this.project_request_formsService.get_request_form, {
      project_id: projectId,
      request_form_id: id,
    }),
  )

  /** As visitors see it. */
  loadBySlug(slug: string) {
    // The slug goes out in the place of the id, and this service asks for no project.
    const params = { request_form_id: slug }
    return this._load(this.request_formService.get_request_form, params)
  }

  loadAllForProject(project: { id: number }) {
    const params = { project_id: project.id }
    return this._loadMany(this.project_request_formsService.list_request_forms, params)
  }

  loadAllForOrg(org: { id: number }) {
    const params = { org_id: org.id }
    return this._loadMany(this.organizationsService.list_request_forms, params)
  }
}
