import type { Component } from 'vue'
import { lazy, needing } from '@/app/common/lazy'
import type { NavSidebarItemTypes } from '../navSidebarConfig'

/** What draws each type of item. It takes `NavSidebarItemProps`. */
export const itemComponents: Record<keyof NavSidebarItemTypes, Component> = {
  'board-list': lazy(() => import('./NavSidebarBoardList.vue')),
  button: lazy(() => import('./NavSidebarButton.vue')),
  'drop-menu-button': lazy(() => import('./NavSidebarDropMenuButton.vue')),
  'global-view-list': lazy(() => import('./NavSidebarGlobalViewList.vue')),
  link: lazy(() => import('./NavSidebarLink.vue')),
  logo: lazy(() => import('./NavSidebarLogo.vue')),
  'page-header': lazy(() => import('./NavSidebarPageHeader.vue')),
  'project-list': lazy(() => import('./NavSidebarProjectList.vue')),
  'project-page-header': lazy(needing('cards', () => import('./NavSidebarProjectPageHeader.vue'))),
  'recently-opened-list': lazy(() => import('./NavSidebarRecentlyOpenedList.vue')),
  separator: lazy(() => import('./NavSidebarSeparator.vue')),
  team: lazy(() => import('./NavSidebarTeam.vue')),
  'view-list': lazy(needing('cards', () => import('./NavSidebarViewList.vue'))),
}
