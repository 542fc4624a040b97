import { lazy } from '@/app/common/lazy'
import { openModal } from '@/app/common/modal'
import { forgettable } from '@/app/common/records/forgettable'
import { Injectable } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { CardGroupType, Project } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    convertContextScopeModal: ConvertContextScopeModal
  }
}

const Dialog = lazy(() => import('./ConvertContextScopeModal.vue'), { offline: false })

/** In older workspaces every board has groups of its own. This makes them those of the workspace. */
export class ConvertContextScopeModal extends Injectable(
  'cardGroupTypeStore',
  'cardStore',
  'connectivity',
  'currentUser',
  'rolePermissions',
) {
  /** Opens the dialog if there is something to convert, and the user is the one to decide. */
  offer(project: Project, screen: Screen): void {
    const isDue =
      this.rolePermissions.isAllowedInProject(project, 'card_group_type', ['CREATE', 'EDIT', 'DELETE']) &&
      (!this.currentUser.is_morvane_admin || project.is_member) &&
      !this.connectivity.offline &&
      this.contextsOf(project).length > 0
    if (isDue) this.open(project, screen)
  }

  open(project: Project, screen?: Screen): void {
    const contexts = this.contextsOf(project)
    const cards = this.cardStore.loader()
    // A group is not empty just because its cards are archived or yet to come.
    const loaded = Promise.all([
      cards.loadAllCardsOf(project),
      cards.loadAllArchivedCardsOf(project),
      ...contexts.map((type) => this.cardGroupTypeStore.loader().loadAllGroups(type)),
    ])
    const show = () =>
      void openModal(Dialog, { project, contexts }, { backdrop: 'static', size: 'large', screen })
    void forgettable(loaded.then(() => screen?.ended || show()))
  }

  private contextsOf(project: Project): CardGroupType[] {
    return this.cardGroupTypeStore.scopedByEnabled(project).query({ scope: 'card' }).toArray()
  }
}
