import { module } from '@/app/registry'
import { LogTypeMenuFactory } from './menus/logTypeMenuFactory'

const components = {
  'sharing-editor-menu-component': () => import('./sharing/SharingEditorMenuComponent.vue'),
}

declare module '@/app/registry' {
  interface Components extends Named<typeof components> {}
}

export default module('project').service('logTypeMenuFactory', LogTypeMenuFactory).components(components)
