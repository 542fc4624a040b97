/*
 * Describes the sidebar as data: a header, a fixed part with a link and a button, and lists that
 * read from stores. `get` takes project, board and views once from the context it is given, while
 * the callbacks in the result ask again whenever they are called. The storage keys hold the
 * project id, so the lists of two projects do not share a key.
 */
import { _ } from '@/app/common/translation'
import { live } from '@/app/live'
import { Injectable } from '@/app/registry'
import type { NavSidebarConfig, NavSidebarItem } from '@/app/sidebar/navSidebarConfig'
import type { Project } from '@/services/records'
import { toBoard } from '../boardLinks'
import type { BoardContext } from './boardContext'

declare module '@/app/registry' {
  interface Services {
    projectNavSidebarFactory: ProjectNavSidebarFactory
  }
}

const linkToParent = (project: Project, { ref }: { ref: number }): NavSidebarItem => ({
  type: 'link',
  options: { label: _('Go to parent board'), icon: 'bi-arrow-90deg-up', href: toBoard(project, ref) },
})

/** Makes the content of the sidebar beside a board: where the board lies, its views, and the boards below it. */
export class ProjectNavSidebarFactory extends Injectable(
  'cardStore',
  'rolePermissions',
  'screensize',
  'viewStore',
) {
  get(context: BoardContext): NavSidebarConfig {
    // Checked first: an inactive context gets empty lists and is not asked for its project or
    // board.
    if (!context.isActive()) return { header: [], fixedContent: [], content: [] }
    const project = context.getProject()
    const board = context.getBoard()
    // The last entry of the path is linked as the parent. With an empty path `at(-1)` is
    // `undefined` and the link is left out.
    const parent = board.path.at(-1)
    // The draft of a saved view shows as that view, as long as there is one.
    const views = context.getViewStore().scoped(({ from_view_id }) => !this.viewStore.tryGet(from_view_id))
    return {
      header: [{ type: 'project-page-header', options: { context } }],
      fixedContent: [
        ...(parent ? [linkToParent(project, parent)] : []),
        {
          type: 'button',
          // A callback, so a guide that is written later or another screen size counts at the next
          // call.
          enabled: () => live(project).has_guide && !this.screensize.isXS(),
          options: {
            label: _('Project guide'),
            icon: 'bi-book',
            // The button may outlive its board, so the project is compared again at the click.
            // `toggleSidebar` is set by `useBoardSidebar` and may not be there yet.
            action: () => context.isActiveProject(project.id) && context.top().toggleSidebar?.('guide'),
          },
        },
      ],
      content: [
        {
          type: 'view-list',
          options: {
            label: _('Shared views'),
            storageKey: `sharedViews-${project.id}`,
            store: views.scoped({ is_public: true }),
            create: this.rolePermissions.canManageViews(project),
            createPublic: true,
            project,
            context,
          },
        },
        {
          type: 'view-list',
          options: {
            label: _('Private views'),
            indicator: 'bi-lock',
            storageKey: `privateViews-${project.id}`,
            store: views.scoped(({ is_public }) => !is_public),
            create: true,
            project,
            context,
          },
        },
        {
          type: 'board-list',
          options: {
            label: _('Sub-boards'),
            icon: 'sitemap',
            storageKey: `subBoards-${project.id}`,
            store: this.cardStore.scopedByBoards(project),
            hideWhenEmpty: true,
          },
        },
      ],
    }
  }
}
