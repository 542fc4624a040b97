import type { RouteLocationNormalizedLoaded, RouteLocationRaw } from 'vue-router'
import { Deferred } from '@/app/common/deferred'
import { Injectable } from '@/app/registry'
import type { Id, Project, View } from '@/services/records'
import type { Off } from '@/store'
import { nextTask } from '@/store'
import { isBoardRoute, toBoard } from '../boardLinks'

declare module '@/app/registry' {
  interface Services {
    viewAddress: ViewAddress
  }
}

type Route = RouteLocationNormalizedLoaded

const Base = Injectable('router')
const placeOf = ({ name, params }: Pick<Route, 'name' | 'params'>) => JSON.stringify([name, params])

/**
 * The view that the address of a board page names: `#/p/spring-launch?view=7`. Drafts have no address that others could
 * open, so the history of the browser alone knows them.
 */
export class ViewAddress extends Base {
  /** Set while the user is on the way to another address, until it shows. */
  private arrival?: Deferred
  /** Counts what was to be written: only the last one is. */
  private turn = 0
  private isWriting = false

  constructor(...standIns: ConstructorParameters<typeof Base>) {
    super(...standIns)
    const { router } = this
    let destination: unknown
    const arrive = (to: unknown) => {
      if (to === destination) this.arrival?.settle()
      if (to === destination) this.arrival = undefined
    }
    router.beforeEach((to) => {
      destination = to
      this.arrival ??= new Deferred()
    })
    router.afterEach(arrive)
    router.onError((_error, to) => arrive(to))
  }

  read(): Id | undefined {
    const { draft } = this.router.options.history.state
    return Number.parseInt(String(this.route.query.view), 10) || ((draft ?? undefined) as Id | undefined)
  }

  /** Puts the view into the address of the open board. */
  write(view: View, replace: boolean): void {
    if (!isBoardRoute(this.route.name)) return
    const { id, from_view_id, _draft } = view
    if (id === this.read() && !this.arrival && !this.isWriting) return
    void this.go(({ name, params, query: { view: _, ...others } }) => {
      if (id === this.read()) return undefined
      if (_draft) {
        return {
          name: name!,
          params,
          query: others,
          state: { draft: id },
          // The address of a saved view gives way to that of its draft: a step back would only lead here again.
          replace: replace || from_view_id === this.read(),
          // Two drafts differ in their state alone.
          force: true,
        }
      }
      return { name: name!, params, query: { ...others, view: id }, replace }
    })
  }

  /** Opens a view on the board that it was made for. */
  open(project: Pick<Project, 'slug'>, { id, card_ref, _draft }: View, replace = false): void {
    const view = _draft ? { state: { draft: id } } : { query: { view: id } }
    void this.go(() => ({ ...toBoard(project, card_ref), ...view, replace }))
  }

  /** Hears of every new address of the page that is open now, but for those written here. */
  follow(callback: () => void): Off {
    const place = placeOf(this.route)
    return this.router.afterEach((to, _from, failure) => {
      if (!failure && !this.isWriting && placeOf(to) === place) callback()
    })
  }

  private get route(): Route {
    return this.router.currentRoute.value
  }

  /** Waits for whoever is on the way to another address, and stays out of the way of those who leave the page. */
  private async go(makeTarget: (route: Route) => (RouteLocationRaw & object) | undefined): Promise<void> {
    const turn = ++this.turn
    const place = placeOf(this.route)
    this.isWriting = true
    // Who has just begun is only known in the next turn.
    do await nextTask()
    while (await this.arrival?.promise.then(() => true))
    if (turn !== this.turn) return
    const target = placeOf(this.route) === place ? makeTarget(this.route) : undefined
    if (target) await this.router.push({ ...target, hash: this.route.hash })
    if (turn === this.turn) this.isWriting = false
  }
}
