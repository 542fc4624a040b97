import type { MenuItemSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'

/** Stands in the menu of an editor until its choices are there. */
export const loadingItem = (): MenuItemSpec => ({
  label: _('Loading'),
  icon: 'fa-spinner fa-spin',
  isDisabled: true,
})
