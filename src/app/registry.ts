import type { Component } from 'vue'
import {
  ObservableStore,
  storeBuilder,
  storeLoaderBuilder,
  StoreLoaderLocalStorageMixin,
  StoreLocalStorageMixin,
  StoreRegistry,
  type AnyStore,
  type Class,
  type StoreLoader,
} from '@/store'
import { follow } from './live'

/** Every named service and its type. The file that defines a service adds its own line. */
export interface Services {}
export type ServiceName = keyof Services

const makers = new Map<string, () => unknown>()
const made = new Map<string, unknown>()
const inTheMaking: string[] = []

function service(name: string): unknown {
  if (made.has(name)) return made.get(name)
  const make = makers.get(name)
  if (!make) throw new Error(`There is no service named "${name}"`)
  if (inTheMaking.includes(name)) {
    throw new Error(`Services need each other while they are made: ${[...inTheMaking, name].join(' → ')}`)
  }
  inTheMaking.push(name)
  try {
    const instance = make()
    made.set(name, instance)
    return instance
  } finally {
    inTheMaking.pop()
  }
}

/** All services by name, each made on first use. */
export const services = new Proxy({} as Services, {
  // A promise asks its result whether it is another one.
  get: (_, name) => (name === 'then' ? undefined : service(name as string)),
})

/** The services, for components: `const { cardActions } = useServices()`. */
export const useServices = (): Services => services

/** Puts an instance in the place of a service: for tests. */
export function replaceService<Name extends ServiceName>(
  name: Name,
  instance: Partial<Services[Name]>,
): void {
  made.set(name, instance)
}

/**
 * Base class of services: `class CardActions extends Injectable('cardStore')` reaches the store as
 * `this.cardStore`. Collaborators are looked up when they are read, so services may name each other. Tests
 * give stand-ins to the constructor.
 */
export function Injectable<Name extends ServiceName>(...names: Name[]) {
  class Base {
    constructor(standIns: Partial<Services> = {}) {
      for (const name of names) {
        Object.defineProperty(this, name, {
          get: () => (name in standIns ? standIns[name] : services[name]),
          configurable: true,
        })
      }
    }
  }
  return Base as new (standIns?: { [N in Name]?: Partial<Services[N]> }) => {
    readonly [N in Name]: Services[N]
  }
}

/**
 * Collaborators for classes that have a base of their own: `class CardStore extends
 * withServices(Store<Card>, 'cardGroupStore')`. Tests put stand-ins in place with `replaceService`.
 */
export function withServices<Base extends Class, Name extends ServiceName>(
  Base: Base,
  ...names: Name[]
): Base & Class<{ readonly [N in Name]: Services[N] }> {
  class Derived extends Base {}
  for (const name of names) Object.defineProperty(Derived.prototype, name, { get: () => services[name] })
  return Derived as never
}

// Components may show the records of any store, those of temporary stores too.
ObservableStore.whenStarted = follow

// Stores that have a name are kept on the device, unless their class says otherwise.
storeBuilder.registerDefaultMixin(StoreLocalStorageMixin)
storeLoaderBuilder.registerDefaultMixin(StoreLoaderLocalStorageMixin)

const components = new Map<string, Component>()

/** For names that come from outside the code: from a plug-in, or from the server. */
export const namedComponent = (name?: string): Component | undefined => components.get(name!)

type Step = (services: Services) => void

/** One part of the application: what it offers by name, and what it does at start. */
export class Module {
  readonly configSteps: Step[] = []
  readonly runSteps: Step[] = []

  constructor(readonly name: string) {}

  service<Name extends ServiceName>(name: Name, Class: new () => Services[Name]): this {
    return this.factory(name, () => new Class())
  }

  factory<Name extends ServiceName>(name: Name, make: (services: Services) => Services[Name]): this {
    if (makers.has(name)) throw new Error(`Two services are named "${name}"`)
    makers.set(name, () => make(services))
    return this
  }

  /**
   * A record store, made at start so that its saved records are in before the server answers. Its operations may
   * build on those of `Store` and replace them; views made with `scoped` have them all.
   *
   *     export class CardStore extends Store<Card, CardStoreLoader> {
   *       override typeName = 'card'
   *       override indexProperties = ['project_id', 'parent_id'] as const
   *
   *       scopedByProject(project: Project) {
   *         return this.scoped({ project_id: project.id, is_template: StoreQuery.isFalsy })
   *       }
   *     }
   */
  store<Name extends ServiceName>(name: Name, StoreClass: new () => Services[Name]): this {
    return this.factory(name, () => {
      const store = StoreRegistry.register(name, storeBuilder.build(StoreClass as unknown as Class<AnyStore>))
      store.makeLoader = (target: AnyStore) => {
        const loader = service(`${name}Loader`) as StoreLoader<AnyStore>
        return target === store ? loader : loader.newInstance(target)
      }
      void store.whenRestored()
      return store as unknown as Services[Name]
    }).run(() => void service(name))
  }

  /**
   * The loader of a store, named after it: `cardStoreLoader`, or `cardStore.loader()`.
   *
   *     export class CardStoreLoader extends withServices(StoreLoader<CardStore>, 'cardsService') {
   *       get = this._getter((access, id: Id) => access(id, this.cardsService.get_card, { card_id: id }))
   *     }
   */
  storeLoader<Name extends ServiceName, Loader extends ServiceName & `${Name}Loader`>(
    name: Name,
    LoaderClass: new (store: Services[Name]) => Services[Loader],
  ): this {
    const make = (services: Services) =>
      storeLoaderBuilder.build(services[name] as unknown as AnyStore, LoaderClass as never)
    return this.factory(`${name}Loader` as Loader, make as never)
  }

  /** What plug-ins or the server name. All else holds its component itself: `lazy(() => import('./Panel.vue'))`. */
  components(table: Record<string, Component>): this {
    for (const [name, component] of Object.entries(table)) {
      if (components.has(name)) throw new Error(`Two components are named "${name}"`)
      components.set(name, component)
    }
    return this
  }

  /** Settings that must stand before the first service is used. */
  config(step: Step): this {
    this.configSteps.push(step)
    return this
  }

  run(step: Step): this {
    this.runSteps.push(step)
    return this
  }
}

export const module = (name: string): Module => new Module(name)

/** All configuration steps, module by module, then all run steps in the same order. */
export function start(modules: Module[]): void {
  for (const { configSteps } of modules) for (const step of configSteps) step(services)
  for (const { runSteps } of modules) for (const step of runSteps) step(services)
}
