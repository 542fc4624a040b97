import { lazy } from '../lazy'

export { combinedWatch, valueWatch } from './combinedWatch'
export type { MenuEvent } from './Menu'
export { joinSections, type Section } from './sections'
export type * from './types'

export const PrettyMenu = lazy(() => import('./PrettyMenu.vue'))
