import { withServices } from '@/app/registry'
import type { Request } from '@/services/records'
import { Store, StoreLoader } from '@/store'

/** A request that has a tracking page. */
export type TrackedRequest = Request & { id: number; token: string }

export const isTracked = (request: Request): request is TrackedRequest => !!request.id

export class RequestStore extends Store<TrackedRequest, RequestStoreLoader> {
  override typeName = 'request'
  /** A token opens its request to anybody, and visitors never sign out. */
  override enableLocalStorage = false
}

export class RequestStoreLoader extends withServices(StoreLoader<RequestStore>, 'requestService') {
  get = this._getter((access, token: string) =>
    access(token, this.requestService.get_request, { request_token: token }),
  )
}
