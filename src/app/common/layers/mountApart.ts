import {
  createApp,
  createVNode,
  render,
  type AppConfig,
  type AppContext,
  type Component,
  type Plugin,
} from 'vue'
import { hostKey } from '@/app/screen'

let application: AppContext | undefined
let count = 0

/** Gives drops and modals, which are drawn outside the application's own tree, all that it provides. */
export const shareAppContext: Plugin = (app) => {
  application = app._context
}

/** Renders a component into an element outside the application's tree. The answer removes both. */
export function mountApart(element: Element, component: Component, props?: object): () => void {
  application ??= createApp({})._context
  const node = createVNode(component, props as Record<string, unknown>)
  // `useId` counts from the start in every tree.
  const idPrefix = { value: `apart${++count}` }
  const config = Object.create(application.config, { idPrefix }) as AppConfig
  const provides = Object.create(application.provides, {
    [hostKey]: { value: element },
  }) as AppContext['provides']
  node.appContext = { ...application, config, provides }
  render(node, element)
  return () => {
    render(null, element)
    element.remove()
  }
}
