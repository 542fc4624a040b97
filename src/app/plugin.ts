import type { Component } from 'vue'
import { openModal, type OpenDialog } from '@/app/common/modal'
import type { SettingsPanelSpec } from '@/app/common/panels'
import type { ViewModeDescriptor } from '@/app/project-views/projectViewModes'
import { module, services, type ComponentName, type Services } from '@/app/registry'
import type { Project } from '@/services/records'

/** A value, or what makes it of the application's services. */
type Spec<T extends object> = T | ((services: Services) => T)

/** A plug-in names components of its own. */
type PluginView = Omit<ViewModeDescriptor, 'name' | 'directive'> & { directive?: string }
type PluginPanel = Omit<SettingsPanelSpec<Project>, 'name' | 'component'> & { component: string }

const resolve = <T extends object>(spec: Spec<T>): T => (typeof spec === 'function' ? spec(services) : spec)

/**
 * What a script that is loaded with the page can add to the running application:
 *
 *     morvane.plugin('maps').view('map', { title: 'Map', directive: 'map-view' }).component('map-view', loadMapView)
 */
export class MorvanePlugin {
  constructor(readonly name: string) {}

  fileType(mimetype: RegExp, icon: string): this {
    services.fileTypes.push([mimetype, icon])
    return this
  }

  /** A way to show a board. */
  view(name: string, spec: Spec<PluginView>): this {
    services.projectViewModes.push(() => {
      const view = resolve(spec)
      return [{ ...view, name, directive: view.directive as ComponentName }]
    })
    return this
  }

  /** A panel in the settings of workspaces. Its component gets a `SettingsPanelContext` as its props. */
  projectSettingsPanel(name: string, spec: Spec<PluginPanel>): this {
    services.projectSettingsPanels.push(() => {
      const panel = resolve(spec)
      return [{ ...panel, name, component: panel.component as ComponentName }]
    })
    return this
  }

  component(name: string, load: () => Promise<{ default: Component }>): this {
    module(this.name).components({ [name]: load })
    return this
  }

  service(name: string, make: (services: Services) => unknown): this {
    module(this.name).factory(name as never, make as never)
    return this
  }

  /** A service with an `open` operation, which shows the component as a dialog and answers its result. */
  modal(name: string, component: Component): this {
    return this.service(name, () => ({
      open: (openArgs?: object): OpenDialog<unknown> => openModal(component, openArgs as never),
    }))
  }

  run(step: (this: MorvanePlugin, services: Services) => void): this {
    step.call(this, services)
    return this
  }
}

declare global {
  interface Window {
    morvane?: { plugin(name: string): MorvanePlugin }
  }
}

export function offerPlugins(): void {
  window.morvane = { plugin: (name) => new MorvanePlugin(name) }
}
