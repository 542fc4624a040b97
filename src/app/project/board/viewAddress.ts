import type { LocationQueryRaw, RouteLocationNormalized, RouteParamsRaw } from 'vue-router'
import { Injectable } from '@/app/registry'
import type { Project, View } from '@/services/records'
import type { Off } from '@/store'

declare module '@/app/registry' {
  interface Services {
    viewAddress: ViewAddress
  }
}

const Base = Injectable('router')
const boardRoutes: unknown[] = ['project', 'project_board']
const placeOf = ({ name, params }: Pick<RouteLocationNormalized, 'name' | 'params'>) =>
  JSON.stringify([name, params])

/** The view that the address of a board page names: `#/p/spring-launch?view=7`. Drafts have no address. */
export class ViewAddress extends Base {
  /** Where the user is going while the next screen is being prepared. */
  private destination?: RouteLocationNormalized

  constructor(...standIns: ConstructorParameters<typeof Base>) {
    super(...standIns)
    const arrive = (to: RouteLocationNormalized) => {
      if (this.destination === to) this.destination = undefined
    }
    this.router.beforeEach((to) => void (this.destination = to))
    this.router.afterEach(arrive)
    this.router.onError((_error, to) => arrive(to))
  }

  read(): number | undefined {
    const { view } = this.router.currentRoute.value.query
    return Number.parseInt(String(view), 10) || undefined
  }

  /** Puts the view into the address of the open board. */
  write(view: View, replace: boolean): void {
    const { name, params, query } = this.router.currentRoute.value
    const id = view._draft ? undefined : view.id
    if (!boardRoutes.includes(name) || id === this.read()) return
    const { view: _, ...others } = query
    // The address of a saved view gives way to that of its draft: a step back would only lead here again.
    this.go(name as string, params, id === undefined ? others : { ...others, view: id }, replace || !id)
  }

  /** Opens a view on the board that it was made for. */
  open({ slug }: Pick<Project, 'slug'>, view: View, replace = false): void {
    const query = view._draft ? {} : { view: view.id }
    const { card_ref } = view
    if (card_ref) this.go('project_board', { projectId: slug, cardRef: card_ref }, query, replace)
    else this.go('project', { projectId: slug }, query, replace)
  }

  /** Hears of every new address of the page that is open now. */
  follow(callback: () => void): Off {
    const place = placeOf(this.router.currentRoute.value)
    return this.router.afterEach((to, _from, failure) => {
      if (!failure && placeOf(to) === place) callback()
    })
  }

  /** Never in the way of somebody who is about to leave. */
  private go(name: string, params: RouteParamsRaw, query: LocationQueryRaw, replace: boolean): void {
    if (this.destination) return
    const { hash } = this.router.currentRoute.value
    void this.router.push({ name, params, query, hash, replace })
  }
}
