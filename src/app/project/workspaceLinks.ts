import type { RouteLocationRaw } from 'vue-router'
import { safeColor } from '@/app/common/colors'
import { need } from '@/app/common/lazy'
import { live } from '@/app/live'
import { toHub } from '@/app/org/orgLinks'
import { Injectable } from '@/app/registry'
import type { Card, Project } from '@/services/records'
import { toBoard } from './boardLinks'

declare module '@/app/registry' {
  interface Services {
    workspaceLinks: WorkspaceLinks
  }
}

const lastColor = '#148a73'

/** Where workspaces and cards lead to in lists of them, and how they look there. */
export class WorkspaceLinks extends Injectable(
  'appContext',
  'boardContext',
  'cardStore',
  'connectivity',
  'currentUser',
  'interfaceTheme',
  'projectOfflineAvailability',
  'projectStore',
  'router',
) {
  /** The application of a phone always starts at the workspaces. */
  mayStartAtInbox = true

  /** The inbox, for those who prefer it and can reach it. An organisation that the user works in has a page of its own. */
  toHome(): RouteLocationRaw {
    const prefersInbox = this.mayStartAtInbox && live(this.currentUser).app_params.inboxAsHome
    if (prefersInbox && !this.connectivity.offline) return { name: 'inbox' }
    const { focus, org } = live(this.appContext)
    return focus === 'org' ? toHub(org!) : { name: 'dashboard' }
  }

  toProject(project: Project): RouteLocationRaw {
    return toBoard(project)
  }

  /** A card without a board of its own leads to the board where it lies. */
  toCard(card: Card, project: Project): RouteLocationRaw {
    if (card.parent_id && card.board_created) return toBoard(project, card.ref)
    return { ...toBoard(project), hash: this.isBoard(card) ? '' : `#${card.ref}` }
  }

  isBoard({ parent_id, board_created }: Card): boolean {
    return !parent_id || board_created
  }

  /** Goes to a workspace, unless there is no way to show it now. */
  openProject(project: Project): void {
    if (this.isAccessible(project)) void this.router.push(this.toProject(project))
  }

  /** Goes to a board; any other card opens over the present page. */
  openCard(card: Card): void {
    const project = this.projectStore.tryGetForCard(card)
    if (!this.isBoard(card)) void this.showCard(card)
    else if (project && this.isAccessible(project)) void this.router.push(this.toCard(card, project))
  }

  async showCard(card: Card): Promise<void> {
    const { cardModal } = await need('cards')
    return cardModal.load(card.id)
  }

  isAccessible(project?: Project | null): boolean {
    return !!project && this.projectOfflineAvailability.isAccessible(project)
  }

  isOpenBoard(card: Card): boolean {
    return this.boardContext.isActiveProject(card.project_id) && this.boardContext.getBoard().id === card.id
  }

  colorOf(project?: Project | null, withPageColor = true): string {
    return safeColor(live(project)?.color) ?? this.interfaceTheme.getColor(withPageColor) ?? lastColor
  }
}
