import type { Component } from 'vue'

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
export const services = new Proxy({} as Services, { get: (_, name) => service(name as string) })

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

type LoadComponent = () => Promise<{ default: Component }>
const components = new Map<string, LoadComponent>()

/** The loader of a screen that is chosen by its name at run time (a view mode, a panel, a field widget). */
export function namedComponent(name: string): LoadComponent {
  const load = components.get(name)
  if (!load) throw new Error(`There is no component named "${name}"`)
  return load
}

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

  component(name: string, load: LoadComponent): this {
    if (components.has(name)) throw new Error(`Two components are named "${name}"`)
    components.set(name, load)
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
