import { ExtensionList } from '@/app/common/extensionList'
import { _ } from '@/app/common/translation'

declare module '@/app/registry' {
  interface Services {
    attributeTypeCategories: ExtensionList<AttributeTypeCategory[]>
  }
}

/** Types that stand together in the menu for new fields. */
export interface AttributeTypeCategory {
  /** What the types name as their `category`. */
  label: string
  title?: string
  submenu?: boolean
  /** Stands on the first level of the menu. */
  important?: boolean
  icon?: string
}

export const makeAttributeTypeCategories = () =>
  new ExtensionList<AttributeTypeCategory[]>(() => [
    { label: 'relationships', title: _('Relationships'), submenu: true, important: true, icon: 'link' },
    { label: 'remote', title: _('External data source'), submenu: true, icon: 'plug' },
    { label: 'decoration' },
  ])
