/*
 * Lists the panels that can stand beside a board; their components go through `lazy` with a
 * dynamic import.
 */
import type { Component } from 'vue'
import { ExtensionList } from '@/app/common/extensionList'
import { lazy } from '@/app/common/lazy'
import { _ } from '@/app/common/translation'

declare module '@/app/registry' {
  interface Services {
    boardSidebarPanels: typeof boardSidebarPanels
  }
}

export interface BoardSidebarPanel {
  name: string
  title: string
  icon: string
  /** It finds its board in `boardContext`. */
  component: Component
}

const BoardSidebarComments = lazy(() => import('./BoardSidebarComments.vue'))
const BoardSidebarGuide = lazy(() => import('./BoardSidebarGuide.vue'))

/**
 * The order counts: `useBoardSidebar` falls back to the first entry if no panel name is stored. It
 * also opens 'guide' by that name.
 */
export const boardSidebarPanels = new ExtensionList<BoardSidebarPanel[]>(() => [
  { name: 'comments', title: _('Comments'), icon: 'fa-comments-o', component: BoardSidebarComments },
  { name: 'guide', title: _('Workspace guide'), icon: 'fa-book', component: BoardSidebarGuide },
])
