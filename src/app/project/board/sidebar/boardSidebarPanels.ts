import { ExtensionList } from '@/app/common/extensionList'
import { _ } from '@/app/common/translation'
import type { ComponentName } from '@/app/registry'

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
  directive: ComponentName
}

export const boardSidebarPanels = new ExtensionList<BoardSidebarPanel[]>(() => [
  { name: 'comments', title: _('Comments'), icon: 'fa-comments-o', directive: 'board-sidebar-comments' },
  { name: 'guide', title: _('Workspace guide'), icon: 'fa-book', directive: 'board-sidebar-guide' },
])
