import { lazy } from '../lazy'

export { combinedWatch, valueWatch } from './combinedWatch'
export type { MenuEvent } from './Menu'
export type * from './types'

export const PrettyMenu = lazy(() => import('./PrettyMenu.vue'))
