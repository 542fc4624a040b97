import { h, type FunctionalComponent } from 'vue'
import type { ComponentName } from '@/app/registry'
import { hostedComponent } from './lazy'

/** The component that a module registered under `name`, with everything else handed on to it. */
const NamedComponent: FunctionalComponent<{ name?: ComponentName | null }> = ({ name }, { attrs, slots }) =>
  name ? h(hostedComponent(name), attrs, slots) : null

NamedComponent.props = ['name']
NamedComponent.inheritAttrs = false

export default NamedComponent
