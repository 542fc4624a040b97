import { h, reactive, ref, type Component, type ComponentOptions, type VNodeChild } from 'vue'
import { groupActionMenuActions } from '@/app/card-groups/menus/menuExtensions'
import {
  boardFiltersShortcuts,
  cardActionMenuActions,
  type FilterShortcut,
} from '@/app/card/menus/menuExtensions'
import { lazy, need } from '@/app/common/lazy'
import type { AddedMenuItem } from '@/app/common/menu/addedItems'
import { openModal, type OpenDialog } from '@/app/common/modal'
import type { SettingsPanelSpec } from '@/app/common/panels'
import { live } from '@/app/live'
import { clearOfflineStore } from '@/app/main/session/clearLocalStorage'
import type { StoredOrg } from '@/app/org/orgStore'
import type { ViewModeDescriptor } from '@/app/project-views/projectViewModes'
import { module, namedComponent, services, type Services } from '@/app/registry'
import { useScreen, type Screen } from '@/app/screen'
import type { Card, CardGroup, Project } from '@/services/records'

/** A value, or what makes it of the application's services. */
type Spec<T extends object> = T | ((services: Services) => T)

/** A plug-in names its components: it may register them later. */
type PluginView = Omit<ViewModeDescriptor, 'name' | 'component' | 'navComponent'> & {
  directive?: string
  /** "board-nav-view" is the ordinary one. */
  navComponent?: string
}
type PluginPanel<Subject> = Omit<SettingsPanelSpec<Subject>, 'name' | 'component'> & { component: string }
/** A function alone is what the item does. */
type PluginMenuItem<Subject> = Omit<AddedMenuItem<Subject>, 'title'> | AddedMenuItem<Subject>['execute']

const resolve = <T extends object>(spec: Spec<T>): T => (typeof spec === 'function' ? spec(services) : spec)

/** Nothing that a script adds wrongly ends the start, the rest of the script, or the list that was to show it. */
function attempt<Result>(step: () => Result, otherwise: Result, reported = new Set<string>()): Result {
  try {
    return step()
  } catch (failure) {
    if (!reported.has(String(failure))) reportError(failure)
    reported.add(String(failure))
    return otherwise
  }
}

/** Lists make their entries anew whenever they show, but a fault is reported once. */
function entry<Entry extends object>(make: () => Entry & { enabled?: (subject: never) => boolean }) {
  const reported = new Set<string>()
  const makeGuarded = (): Entry[] => {
    const { enabled, ...made } = make()
    const isEnabled = enabled && ((subject: never) => attempt(() => enabled(subject), false, reported))
    return [{ ...made, enabled: isEnabled } as Entry]
  }
  return () => attempt(makeGuarded, [], reported)
}

function panel<Subject>(name: string, spec: Spec<PluginPanel<Subject>>): SettingsPanelSpec<Subject> {
  const given = resolve(spec)
  const missing = () => {
    throw new Error(`There is no component named "${given.component}"`)
  }
  return { ...given, name, component: namedComponent(given.component) ?? missing }
}

const menuItem = <Subject>(title: string, spec: PluginMenuItem<Subject>): AddedMenuItem<Subject> =>
  typeof spec === 'function' ? { title, execute: spec } : { title, ...spec }

/** A script can't import what our own components use, so it is handed over. Only our own Vue follows changes here. */
interface ControllerTools {
  props: Record<string, unknown>
  screen: Screen
  services: Services
  h: typeof h
  live: typeof live
  reactive: typeof reactive
  ref: typeof ref
}
/** Answers what draws the screen, or the state for the component's own `render`. */
type Controller = (tools: ControllerTools) => (() => VNodeChild) | object

const controllers = new Map<string, Controller>()

/** The controller that a component names takes the place of its `setup`. */
function controlled(component: Component): Component {
  const name = (component as ComponentOptions).controller as string | undefined
  if (!name) return component
  const setup = (props: Record<string, unknown>) => {
    const controller = controllers.get(name)
    if (!controller) throw new Error(`There is no controller named "${name}"`)
    return controller({ props, screen: useScreen(), services, h, live, reactive, ref })
  }
  return { ...(component as ComponentOptions), setup }
}

/**
 * What a script that is loaded with the page can add to the running application:
 *
 *     morvane.plugin('maps').view('map', { title: 'Map', directive: 'map-view' }).directive('map-view', loadMapView)
 *
 * It reaches all `services`, those of later bundles by `morvane.need`. Their public operations, and all requests, are a
 * promise to such scripts: they stay when nothing here calls them, and keep their names, also the misspelt ones that
 * README.md lists.
 */
export class MorvanePlugin {
  constructor(readonly name: string) {}

  fileType(mimetype: RegExp, icon: string): this {
    services.fileTypes.push([mimetype, icon])
    return this
  }

  /** A way to show a board. */
  view(name: string, spec: Spec<PluginView>): this {
    services.projectViewModes.push(
      entry(() => {
        const { directive, navComponent, ...view } = resolve(spec)
        const component = namedComponent(directive)
        return { ...view, name, component, navComponent: namedComponent(navComponent) }
      }),
    )
    return this
  }

  /** A panel in the settings of workspaces. Its component can declare the props of `SettingsPanelContext`. */
  projectSettingsPanel(name: string, spec: Spec<PluginPanel<Project>>): this {
    services.projectSettingsPanels.push(entry(() => panel(name, spec)))
    return this
  }

  /** A panel in the settings of organisations. Its component can declare the props of `OrgPanelContext`. */
  orgPanel(name: string, spec: Spec<PluginPanel<StoredOrg>>): this {
    services.orgSettingsPanels.push(entry(() => panel(name, spec)))
    return this
  }

  cardMenuItem(title: string, spec: PluginMenuItem<Card>): this {
    cardActionMenuActions.push(entry(() => menuItem(title, spec)))
    return this
  }

  cardGroupMenuItem(title: string, spec: PluginMenuItem<CardGroup>): this {
    groupActionMenuActions.push(entry(() => menuItem(title, spec)))
    return this
  }

  cardFilterShortcut(name: string, spec: Spec<Omit<FilterShortcut, 'name'>>): this {
    boardFiltersShortcuts.push(entry(() => ({ ...resolve(spec), name })))
    return this
  }

  /** Has no effect: a script that calls it goes on with the rest of its chain. */
  modalAttribute(): this {
    return this
  }

  /** For the components of `directive` and `modal` to name as their `controller`. */
  controller(name: string, controller: Controller): this {
    controllers.set(name, controller)
    return this
  }

  /** A component, for views and panels to name. */
  directive(name: string, load: () => Promise<{ default: Component }>): this {
    const component = lazy(async () => ({ default: controlled((await load()).default) }))
    module(this.name).components({ [name]: component })
    return this
  }

  service(name: string, Class: new (services: Services) => unknown): this {
    return this.factory(name, (services) => new Class(services))
  }

  factory(name: string, make: (services: Services) => unknown): this {
    module(this.name).factory(name as never, make as never)
    return this
  }

  /** A service with an `open` operation, which shows the component as a dialog and answers its result. */
  modal(name: string, component: Component): this {
    return this.factory(name, () => ({
      open: (openArgs?: object): OpenDialog<unknown> => openModal(controlled(component), openArgs as never),
    }))
  }

  run(step: (this: MorvanePlugin, services: Services) => void): this {
    step.call(this, services)
    return this
  }
}

declare global {
  interface Window {
    morvane?: {
      plugin: typeof plugin
      need: typeof need
      clearOfflineStore: typeof clearOfflineStore
    }
  }
}

const noted: (() => void)[] = []
/** Until the start, there is nothing to add to. */
let add = (entry: () => void): void => void noted.push(entry)

function plugin(name: string): MorvanePlugin {
  const offered: MorvanePlugin = new Proxy(new MorvanePlugin(name), {
    get(plugin, key) {
      const member: unknown = Reflect.get(plugin, key)
      if (typeof member !== 'function') return member
      return (...given: unknown[]) => {
        add(() => void Reflect.apply(member, plugin, given))
        return offered
      }
    },
  })
  return offered
}

/** From the first moment, for scripts that stand behind the application's own. The answer is to be called once it runs. */
export function offerPlugins(): () => void {
  window.morvane = {
    plugin,
    need: (name) => new Promise((resolve) => add(() => resolve(need(name)))),
    clearOfflineStore,
  }
  return () => {
    add = (step) => attempt(step, undefined)
    noted.splice(0).forEach(add)
  }
}
