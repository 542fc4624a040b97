import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { NavSidebarConfig } from '@/app/sidebar/navSidebarConfig'
import type { BoardContext } from './boardContext'

declare module '@/app/registry' {
  interface Services {
    projectNavSidebarFactory: ProjectNavSidebarFactory
  }
}

/** Makes the content of the sidebar beside a board: where the board lies, its views, and the boards below it. */
export class ProjectNavSidebarFactory extends Injectable('cardStore') {
  get(context: BoardContext): NavSidebarConfig {
    if (!context.isActive()) return { header: [], fixedContent: [], content: [] }
    const project = context.getProject()
    const board = context.getBoard()
    const parent = board.path.at(-1)
    const params = { projectId: project.slug }
    // The draft of a saved view shows as that view.
    const views = context.getViewStore().scoped(({ _draft, from_view_id }) => !_draft || !from_view_id)
    // A link to a board would show it twice.
    const boards = this.cardStore
      .scopedByProject(project)
      .scoped(({ parent_id, board_created, is_link }) => !!parent_id && board_created && !is_link)
    return {
      header: [{ type: 'project-page-header', options: { context } }],
      fixedContent: parent && [
        {
          type: 'link',
          options: {
            label: _('Go to parent board'),
            icon: 'bi-arrow-90deg-up',
            href: parent.ref
              ? { name: 'project_board', params: { ...params, cardRef: parent.ref } }
              : { name: 'project', params },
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
            hideWhenEmpty: true,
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
            hideWhenEmpty: true,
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
            store: boards,
            hideWhenEmpty: true,
          },
        },
      ],
    }
  }
}
