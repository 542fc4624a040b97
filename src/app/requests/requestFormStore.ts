import { withServices } from '@/app/registry'
import type { RequestForm } from '@/services/records'
import { Matchers, Store, StoreLoader, type OnLoaded, type OnLoadFailure } from '@/store'

type OnForms = OnLoaded<RequestForm[]>

/** The forms by which people outside of a workspace, or its members, create cards in it. */
export class RequestFormStore extends Store<RequestForm, RequestFormStoreLoader> {
  override typeName = 'requestForm'

  scopedByProject(project: { id: number }): this {
    return this.scoped({ project_id: project.id })
  }

  scopedByOrg(org: { id: number }): this {
    return this.scoped({ owner: Matchers.objMatch({ id: org.id, type: 'org' }) })
  }
}

export class RequestFormStoreLoader extends withServices(
  StoreLoader<RequestFormStore>,
  'organizationsService',
  'project_request_formsService',
  'request_formService',
) {
  get = this._getter(
    (
      access,
      projectId: number,
      id: number,
      callback?: OnLoaded<RequestForm>,
      errorCallback?: OnLoadFailure,
    ) =>
      access(
        id,
        this.project_request_formsService.get_request_form,
        { project_id: projectId, request_form_id: id },
        callback,
        errorCallback,
      ),
  )

  /** As visitors see it. */
  loadBySlug(slug: string, callback?: OnLoaded<RequestForm>, errorCallback?: OnLoadFailure) {
    const params = { request_form_id: slug }
    return this._load(this.request_formService.get_request_form, params, callback, errorCallback)
  }

  loadAllForProject(project: { id: number }, callback?: OnForms, errorCallback?: OnLoadFailure) {
    const params = { project_id: project.id }
    return this._loadMany(
      this.project_request_formsService.list_request_forms,
      params,
      callback,
      errorCallback,
    )
  }

  loadAllForOrg(org: { id: number }, callback?: OnForms, errorCallback?: OnLoadFailure) {
    const params = { org_id: org.id }
    return this._loadMany(this.organizationsService.list_request_forms, params, callback, errorCallback)
  }
}
