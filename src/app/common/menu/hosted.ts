import { defineAsyncComponent, h, inject, type Component, type InjectionKey } from 'vue'
import { namedComponent } from '@/app/registry'

/** A component that is fetched when a menu first shows it. */
export const lazy = (loader: () => Promise<{ default: Component }>): Component =>
  defineAsyncComponent({
    loader,
    delay: 0,
    loadingComponent: () => h('span', { class: 'menu-spinner' }),
  })

const components = new Map<string, Component>()

/** The component that other modules registered under a name. */
export function hostedComponent(name: string): Component {
  let component = components.get(name)
  if (!component) components.set(name, (component = lazy(namedComponent(name))))
  return component
}

/** A hosted component tells the list it stands in that it is ready. */
export const hostedReadyKey: InjectionKey<() => void> = Symbol('hostedReady')
export const useHostedReady = () => inject(hostedReadyKey, () => {})
