export { need, needing, needQuietly } from './bundles'
export { hostedComponent, lazy } from './lazy'
export { default as NamedComponent } from './NamedComponent'
export { neededOffline } from './prefetch'
