import type { Component } from 'vue'
import type { RouteLocationRaw } from 'vue-router'
import type { MenuSpec } from '@/app/common/menu'
import type { Hotkey } from '@/app/common/hotkeys/hotkeys'
import type { StoredOrg } from '@/app/org/orgStore'
import type { StoredTeam } from '@/app/org/teamStore'
import type { Services } from '@/app/registry'
import type { Card, Project, View } from '@/services/records'

/** "icon" is the rail, whose items show nothing but their icons. */
export type NavSidebarMode = 'icon' | ''

/** Fetches the code of a menu, quietly, when it is first opened. What it answers makes the menu at each opening. */
export type LoadMenu = () => Promise<() => MenuSpec>

interface Labelled {
  label?: string
  icon?: string
  tooltipPlacement?: 'top' | 'right' | 'bottom' | 'left'
}

interface WithDot {
  dot?: () => boolean
  dotLabel?: () => string | number | undefined
  dotColor?: () => string
}

export interface ListOptions extends Labelled {
  /** Names the list in the memory of folded lists; without it, the list does not fold. */
  storageKey?: string
  hideWhenEmpty?: boolean
  /** In the menu of the rail, the open record shows as the current one. */
  itemsActivable?: boolean
}

/** What each type of item is given. */
export interface NavSidebarItemTypes {
  button: Labelled & { action: (event: Event) => unknown }
  'drop-menu-button': Labelled &
    WithDot & {
      /** The address of a round picture. */
      image?: string
      menu?: MenuSpec | LoadMenu
      drop?: { openOn?: 'hover' | 'click'; classes?: string }
      withTooltip?: boolean
    }
  link: Labelled &
    WithDot & {
      href: RouteLocationRaw
      /** A count in place of a dot. */
      dotBadge?: boolean
    }
  logo: { logo?: string | null; href: RouteLocationRaw }
  'page-header': { title: string; url?: RouteLocationRaw }
  separator: Record<never, never>
  'project-page-header': { context: Services['boardContext'] }
  /** The boards are those of the store, by title, or the given ones in their order. */
  'board-list': ListOptions & { store?: Services['cardStore']; items?: readonly Card[] }
  'project-list': ListOptions & { store?: Services['projectStore']; canCreateProjects?: boolean }
  'recently-opened-list': ListOptions
  'global-view-list': Labelled & { store?: Services['viewStore']; items?: readonly View[] }
  team: { storageKey?: string; org: StoredOrg; team?: StoredTeam; store: Services['projectStore'] }
  'view-list': ListOptions & {
    store: Services['viewStore']
    /** An icon after the title. */
    indicator?: string
    project?: Project
    context?: Services['boardContext']
    /** Offers to add a view: a private one, or with `createPublic` one for everybody. */
    create?: boolean
    createPublic?: boolean
  }
}

interface Common {
  /** The item is there only while this holds. */
  enabled?: () => boolean | undefined
  active?: () => boolean | undefined
  hotkey?: Hotkey | Hotkey[]
}

export type NavSidebarItem = Common &
  (
    | {
        [Type in keyof NavSidebarItemTypes]: {
          type: Type
          component?: undefined
          options?: NavSidebarItemTypes[Type]
        }
      }[keyof NavSidebarItemTypes]
    | { type?: undefined; component?: Component; options?: object }
  )

/** The content of a sidebar. Header and fixed content stay while the content scrolls. */
export interface NavSidebarConfig {
  header?: NavSidebarItem[]
  fixedContent?: NavSidebarItem[]
  content?: NavSidebarItem[]
  footer?: NavSidebarItem[]
}

/** The props of an item's component. */
export interface NavSidebarItemProps<Type extends keyof NavSidebarItemTypes> {
  options: NavSidebarItemTypes[Type]
  mode?: NavSidebarMode
  active?: boolean
}
