/*
 * Holds the drop classes for group menus and loads their styles.
 */
import type { DropConfig } from '@/app/common/drops'
import './groupMenuDrop.css'

export const groupMenuDrop: DropConfig = { classes: 'drop-theme-menu drop-theme-arrow drop-theme-group-menu' }
