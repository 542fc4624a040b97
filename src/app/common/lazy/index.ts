export { need, needing, needQuietly, untilGivenUp } from './bundles'
export { lazy } from './lazy'
export { neededOffline } from './prefetch'
