/*
 * Builds the menu for a workspace as a whole, from its settings and colour to export and leaving.
 * getItems first collects the project, its top-level card and its owner, then joins up to four
 * sections made from them. Two things decide which sections appear: whether the menu opens from a
 * board, and whether the workspace is in use, that is, neither a template nor archived. Rights are
 * checked partly while the items are built and partly in their enabled functions.
 */
import { lazy } from '@/app/common/lazy'
import { combinedWatch, joinSections, type MenuItemSpec, type MenuSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { Card, Project, ProjectOwner } from '@/services/records'
import { toBoard } from '../boardLinks'

declare module '@/app/registry' {
  interface Services {
    projectActionsMenuFactory: ProjectActionsMenuFactory
  }
}

const ProjectMenuHeader = lazy(() => import('./ProjectMenuHeader.vue'))

interface ProjectMenuOptions {
  /** The menu opens from one of the workspace's boards. */
  isInProject?: boolean
  /**
   * Unless this is set, the item for leaving stays disabled, even for members.
   */
  showLeave?: boolean
}

/** What a menu is about. */
export interface ProjectMenuParams {
  project: Project
  card: Card
  owner: Pick<ProjectOwner, 'id' | 'type' | 'name' | 'slug' | 'permission'>
}

/**
 * The lowest permission in the organization with which a workspace can be featured on its page.
 */
const admin = 3

const isInUse = ({ is_template, is_archived }: Project) => !is_template && !is_archived

/** Everything that one can do with a workspace as a whole. */
export class ProjectActionsMenuFactory extends Injectable(
  'boardContext',
  'cardActions',
  'cardModal',
  'cardStore',
  'config',
  'createCardByEmailModal',
  'currentUser',
  'interfaceTheme',
  'orgActions',
  'orgFeaturedItemStore',
  'orgStore',
  'projectActions',
  'projectCreatorModal',
  'projectExportModal',
  'projectImportModal',
  'projectMoveModal',
  'projectSettingsModal',
  'rolePermissions',
  'router',
  'screensize',
  'swalService',
) {
  /**
   * The items are built by the inner function, so a change in the watched project can lead to a
   * fresh list.
   */
  get(project: Project, options?: ProjectMenuOptions): MenuSpec {
    return {
      config: () => () => this.getItems(project, options),
      options: { watch: combinedWatch(project) },
      params: { project },
    }
  }

  getItems(project: Project, { isInProject, showLeave }: ProjectMenuOptions = {}): MenuItemSpec[] {
    // The card in the store is preferred, and the copy that came with the project steps in when
    // the store has none.
    const card = this.cardStore.tryGet(project.top_level_card_id) ?? project.top_level_card
    const org = project.owner.type === 'org' ? this.orgStore.tryGet(project.owner.id) : null
    // Fields of the stored organization win over those of project.owner. For a personal workspace,
    // or an organization that isn't in the store, org is empty, and spreading it adds nothing.
    const about = { project, card, owner: { ...project.owner, ...org } }
    return joinSections([
      isInProject ? this.headItems(about) : [],
      this.settingItems(about, isInProject),
      isInProject ? this.contentItems(project) : [],
      this.currentUser.isAuthenticated() && isInUse(project) ? this.ownItems(about, showLeave) : [],
    ])
  }

  private headItems(about: ProjectMenuParams): MenuItemSpec[] {
    const { interfaceTheme, projectActions, swalService } = this
    const { project } = about
    const placeItems: MenuItemSpec[] = [
      { label: _('Copy'), icon: 'clone', action: () => this.projectCreatorModal.openCopy(project) },
      { label: _('Move'), icon: 'share', action: () => void this.projectMoveModal.open(project) },
      {
        label: _('Archive'),
        icon: 'archive',
        action: () =>
          void swalService.confirmDelete(_('Are you sure you want to archive?'), null, _('Archive'), () =>
            projectActions.archive(project),
          ),
      },
    ]
    // An archived workspace keeps its header but loses the submenu, and with it Copy, Move and
    // Archive.
    return [
      {
        component: ProjectMenuHeader,
        params: about,
        title: project.title,
        submenu: project.is_archived ? undefined : placeItems,
      },
      {
        colorpicker: true,
        hasColorPalette: true,
        noColorColor: interfaceTheme.getColor(false) ?? '#0e8054',
        offline: false,
        enabled: () => this.rolePermissions.canManageSettings(project),
        noCloseAfterAction: true,
        // The picker gets null for no colour, whether the project holds an empty string or nothing
        // at all.
        getValue: () => project.color || null,
        action: (_event, color) => {
          // Both sides are brought to an empty string first, so picking no colour for a project
          // without one sends nothing. Going from '#0e8054' to none differs and saves an empty
          // string.
          if ((color ?? '') !== (project.color ?? ''))
            void projectActions.update(project, { color: color ?? '' })
        },
      },
    ]
  }

  private settingItems({ project, card }: ProjectMenuParams, isInProject?: boolean): MenuItemSpec[] {
    const { cardModal, projectSettingsModal, rolePermissions } = this
    const items: MenuItemSpec[] = []
    if (rolePermissions.isSettingsButtonVisible(project)) {
      items.push({
        label: project.is_template ? _('Template settings') : _('Workspace settings'),
        icon: 'sliders',
        offline: false,
        action: () => void projectSettingsModal.open(project),
      })
    }
    // Away from a board, the settings are all that this section offers.
    if (!isInProject) return items
    if (!project.is_template) {
      // The same page opens for everybody, and only the label tells those who manage members from
      // those who look them up.
      items.push({
        label: rolePermissions.canManageMembers(project) ? _('Manage members') : _('Workspace members'),
        icon: 'bi-people-fill',
        offline: false,
        action: () => void projectSettingsModal.open(project, 'access'),
      })
    }
    return [
      ...items,
      { label: _('View workspace card'), icon: 'external-link', action: () => void cardModal.open(card) },
    ]
  }

  private contentItems(project: Project): MenuItemSpec[] {
    const { boardContext, config, createCardByEmailModal, rolePermissions, screensize } = this
    const items: MenuItemSpec[] = []
    // A phone has no room for the panel of the guide.
    if (rolePermissions.canManageSettings(project) && !screensize.isXS()) {
      items.push({
        label: project.has_guide ? _('Edit guide') : _('Create guide'),
        icon: 'bi-book',
        offline: false,
        // The sidebar belongs to the topmost board context, which may have no way to toggle it;
        // then nothing happens.
        action: () => boardContext.top().toggleSidebar?.('guide'),
      })
    }
    // Cards by email need three things: a workspace in use, a server that has a domain for such
    // messages, and the right to add cards.
    if (isInUse(project) && config.email_inbound_domain && rolePermissions.canAddCard(project)) {
      items.push({
        label: _('Create cards by email'),
        icon: 'envelope',
        action: () => void createCardByEmailModal.open(project),
      })
    }
    return isInUse(project) ? [...items, ...this.transferItems(project)] : items
  }

  private transferItems(project: Project): MenuItemSpec[] {
    const { boardContext, rolePermissions } = this
    // A function, so that the filter is read when Export is clicked and not when the menu is
    // built. If no board is active or nothing is filtered, the result is empty and the export
    // dialogue gets no filter.
    const filtered = () =>
      boardContext.isActive() && boardContext.isFiltering()
        ? {
            filter: boardContext.getSearch().query,
            includeDescendants: boardContext.areAllDescendantsIncluded(),
          }
        : {}
    const items: MenuItemSpec[] = []
    if (rolePermissions.canImportData(project)) {
      items.push({
        label: _('Import from spreadsheet'),
        icon: 'cloud-upload',
        offline: false,
        action: () => void this.projectImportModal.open(project),
      })
    }
    if (rolePermissions.canExportData(project)) {
      items.push({
        label: _('Export'),
        icon: 'download',
        offline: false,
        action: () => void this.projectExportModal.open(project, filtered()),
      })
    }
    return items
  }

  /** As far as this is known here: the page of the organization brings it. */
  private isFeatured(project: Project): boolean {
    // Featured items are matched by address and not by project id, so the path made here must have
    // the same form as the stored url.
    const url = this.router.resolve(toBoard(project)).path
    return !!this.orgFeaturedItemStore.query({ org_id: project.owner.id, url }).first()
  }

  /**
   * The items are all in the list at all times, and their enabled functions decide which of them
   * apply.
   */
  private ownItems({ project, card, owner }: ProjectMenuParams, showLeave?: boolean): MenuItemSpec[] {
    const { cardActions, orgActions, projectActions, router, swalService } = this
    const isOfOrg = project.owner.type === 'org'
    // Adding and removing are one toggle. The two items that share it test is_pinned in opposite
    // ways, so one is enabled at a time.
    const togglePin = { offline: false, action: () => cardActions.togglePin(card) }
    return [
      {
        label: _('Feature on organization page'),
        icon: 'star-o',
        offline: false,
        // A missing permission counts as 0, which is below 3, so the item stays disabled for an
        // organization whose record isn't known here.
        enabled: () => isOfOrg && (owner.permission ?? 0) >= admin && !this.isFeatured(project),
        action: () => void orgActions.addFeaturedItem(owner, 'project', project.id),
      },
      { label: _('Add to favorites'), icon: 'star-o', enabled: () => !card.is_pinned, ...togglePin },
      { label: _('Remove from favorites'), icon: 'star', enabled: () => card.is_pinned, ...togglePin },
      {
        label: _('Leave this workspace'),
        icon: 'sign-out',
        offline: false,
        // Only a workspace of an organization can be left, and only by its members.
        enabled: () => showLeave && isOfOrg && project.is_member,
        // The way to the start page waits for the server's answer, so a failed attempt leaves the
        // user where they are.
        action: () =>
          void swalService.confirmDelete(
            _('Are you sure you want to leave this workspace?'),
            null,
            _('Leave'),
            () => projectActions.leave(project).then(() => router.push('/')),
          ),
      },
    ]
  }
}
