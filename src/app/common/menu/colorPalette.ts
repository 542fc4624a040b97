import { lazy } from '../lazy'

/** Tells its menu the colour as an update. */
export const ColorPalette = lazy(() => import('./items/MenuItemColorPalette.vue'))
