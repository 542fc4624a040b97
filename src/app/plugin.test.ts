/*
 * Checks what plug-ins add to the application's shared services, and that their faults stay
 * contained. Tests that add to a shared list first replace it, so entries from elsewhere can't
 * change the expected results. Components load asynchronously, so rendering is polled until the
 * text appears. The last test goes through `offerPlugins`, where calls are held back until the
 * start, while the others use `MorvanePlugin` directly.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { createSSRApp } from 'vue'
import { renderToString } from 'vue/server-renderer'
import { MorvanePlugin, offerPlugins } from './plugin'
import { ExtensionList } from '@/app/common/extensionList'
import { defineBundle } from '@/app/common/lazy/bundles'
import type { SettingsPanelSpec } from '@/app/common/panels'
import type { StoredOrg } from '@/app/org/orgStore'
import type { Project } from '@/services/records'
import { module, namedComponent, replaceService, services } from './registry'

it('a plug-in adds to the running application, whose services it can use', async () => {
  replaceService('projectViewModes', new ExtensionList(() => [{ name: 'kanban', title: 'Kanban' }]))
  // Starts empty, so the one type that the plug-in adds gives the title "Map of 1".
  replaceService('fileTypes', [])
  replaceService('projectSettingsPanels', new ExtensionList((): SettingsPanelSpec<Project>[] => []))
  replaceService('orgSettingsPanels', new ExtensionList((): SettingsPanelSpec<StoredOrg>[] => []))
  const [tools, view] = [{}, { render: () => 'The map' }]
  module('board').components({ 'board-nav-view': tools })
  let seen: unknown
  // The view and the panels name `map-view` before `directive` registers it. That works because an
  // entry is made when its list is read, not when it is added.
  new MorvanePlugin('maps')
    .fileType(/gpx/, 'fa-map')
    .view('map', ({ fileTypes }) => ({
      title: `Map of ${fileTypes.length}`,
      directive: 'map-view',
      navComponent: 'board-nav-view',
    }))
    .projectSettingsPanel('tiles', { title: 'Map tiles', component: 'map-view' })
    .orgPanel('sites', () => ({ title: 'Sites', component: 'map-view' }))
    .directive('map-view', () => Promise.resolve({ default: view }))
    .factory('mapLoader', () => 'loads maps')
    .service(
      'tileCache',
      class {
        size = 3
      },
    )
    .run(function (all) {
      const { mapLoader, tileCache } = all as unknown as Record<string, unknown>
      seen = [this.name, mapLoader, tileCache]
    })
  const mode = services.projectViewModes.get().at(-1)!
  await expect.poll(() => renderToString(createSSRApp(mode.component!))).toBe('The map')
  const { component } = mode
  // Entries also carry `enabled: undefined` when none was given; `toEqual` overlooks undefined
  // properties.
  expect(mode).toEqual({ name: 'map', title: 'Map of 1', component, navComponent: tools })
  expect(services.projectSettingsPanels.get()).toEqual([{ name: 'tiles', title: 'Map tiles', component }])
  expect(services.orgSettingsPanels.get()).toEqual([{ name: 'sites', title: 'Sites', component }])
  // `run` calls its step with the plug-in as `this`, hence the name. `toEqual` ignores classes, so
  // the service matches a plain object.
  expect(seen).toEqual(['maps', 'loads maps', { size: 3 }])
})

it('a panel whose component is not there says so', () => {
  replaceService('projectSettingsPanels', new ExtensionList((): SettingsPanelSpec<Project>[] => []))
  new MorvanePlugin('maps').projectSettingsPanel('tiles', { title: 'Map tiles', component: 'map-tile' })
  // Reading the list must not throw: the missing component is replaced by a function that throws,
  // with the name, only once it is called.
  const [{ component }] = services.projectSettingsPanels.get()
  expect(component).toThrow('map-tile')
})

it('an entry that fails when a list shows is left out alone, and reported', () => {
  const reported = vi.fn()
  vi.stubGlobal('reportError', reported)
  onTestFinished(() => void vi.unstubAllGlobals())
  replaceService('projectViewModes', new ExtensionList(() => [{ name: 'kanban', title: 'Kanban' }]))
  replaceService('projectSettingsPanels', new ExtensionList((): SettingsPanelSpec<Project>[] => []))
  const fail = () => {
    throw new Error('Nobody is there')
  }
  new MorvanePlugin('maps')
    .view('map', fail)
    .view('globe', { title: 'Globe' })
    .projectSettingsPanel('tiles', { title: 'Map tiles', component: 'map-tile', enabled: fail })
  // Two rounds make both faulty entries fail twice, four failures in all, but only two are
  // reported. Each entry remembers its own faults, so the equal messages of the two don't hide one
  // another.
  for (let drawn = 0; drawn < 2; drawn++) {
    expect(services.projectViewModes.get().map(({ name }) => name)).toEqual(['kanban', 'globe'])
    expect(services.projectSettingsPanels.get()[0].enabled!({} as Project)).toBe(false)
  }
  // Not at every drawing.
  expect(reported).toHaveBeenCalledTimes(2)
})

it('a screen of a plug-in gets its state from the controller that it names', async () => {
  replaceService('fileTypes', [[/gpx/, 'fa-map']])
  const pin = {
    controller: 'pinController',
    props: ['place'],
    render: ({ label }: { label: string }) => label,
  }
  // The controller is registered after the component that names it, as it is looked up only when
  // the component is set up. What it returns is the state that `render` reads `label` from.
  new MorvanePlugin('pins')
    .directive('map-pin', () => Promise.resolve({ default: pin }))
    .controller('pinController', ({ props, services }) => ({
      label: `${services.fileTypes[0][1]} in ${String(props.place)}`,
    }))
  const pinned = () => renderToString(createSSRApp(namedComponent('map-pin')!, { place: 'Lyon' }))
  await expect.poll(pinned).toBe('fa-map in Lyon')
})

it('what a script adds wrongly, before or after the start, ends nothing else', async () => {
  const reported = vi.fn()
  const page: Pick<Window, 'morvane'> = {}
  vi.stubGlobal('reportError', reported)
  vi.stubGlobal('window', page)
  onTestFinished(() => void vi.unstubAllGlobals())
  const steps: string[] = []
  const step = (name: string) => () => void steps.push(name)
  defineBundle('cards', () => Promise.resolve({ default: [module('late').run(step('cards'))] }))

  const start = offerPlugins()
  const morvane = page.morvane!
  // The first step fails on purpose by asking for a service that doesn't exist. The second must
  // run all the same, since each call in the chain is attempted on its own.
  const add = (when: string) =>
    morvane
      .plugin(when)
      .run((all) => (all as unknown as Record<string, unknown>).nobody)
      .run(step(when))
  add('early')
  const cards = morvane.need('cards')
  // Before the start, both the chain and the request for the bundle are only noted.
  expect(steps).toEqual([])
  start()
  add('late')
  expect(await cards).toBe(services)
  // The bundle is asked for during the start but loads asynchronously, so the late plug-in, added
  // in the same turn, comes before it.
  expect(steps).toEqual(['early', 'late', 'cards'])
  // One report for each plug-in: the same message counts again, because every attempt after the
  // start begins with no faults remembered.
  expect(reported).toHaveBeenCalledTimes(2)
})
