export { default as PrettyMenu } from './PrettyMenu.vue'
export type { MenuEvent } from './Menu'
export { renderQueue } from './renderQueue'
export type * from './types'
