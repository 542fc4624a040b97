import type { DropConfig } from '@/app/common/drops'

export const groupMenuDrop: DropConfig = { classes: 'drop-theme-menu drop-theme-arrow drop-theme-group-menu' }
