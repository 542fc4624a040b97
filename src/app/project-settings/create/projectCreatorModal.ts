/*
 * Opens the creator of workspaces in a dialog and goes to the new board once one is made. Copying
 * uses the same dialog with a template, after loading the template's organisation where the copy
 * is to stay in it.
 */
import { lazy, needing } from '@/app/common/lazy'
import { openModal, type OpenDialog } from '@/app/common/modal'
import { toBoard } from '@/app/project/boardLinks'
import { Injectable } from '@/app/registry'
import type { Project } from '@/services/records'
import { silently } from '@/store'
import type { CreatorWishes } from './creation'

declare module '@/app/registry' {
  interface Services {
    projectCreatorModal: ProjectCreatorModal
  }
}

const ProjectCreator = lazy(
  needing('cards', () => import('./ProjectCreator.vue')),
  { offline: false },
)

/** Opens the creator of workspaces, and leads to the new one. */
export class ProjectCreatorModal extends Injectable('currentUser', 'orgStoreLoader', 'router') {
  open(wishes: CreatorWishes = {}): OpenDialog<unknown> {
    const { template } = wishes
    // The callbacks refer to this constant, so they may run only after openModal has returned;
    // reading it earlier would throw.
    const dialog: OpenDialog<unknown> = openModal(
      ProjectCreator,
      {
        ...wishes,
        org: wishes.org ?? (template && this.currentUser.isOwnerOf(template) ? template.owner : undefined),
        projectTitle: template?.is_template ? undefined : template?.title,
        asModal: true,
        onCancelled: () => dialog.dismiss('cancel'),
        onCreated: (project: Project) => {
          // The dialog is dismissed first, so that it does not stay open over the new board.
          dialog.dismiss('created')
          void this.router.push(toBoard(project))
        },
      },
      { backdrop: 'static' },
    )
    return dialog
  }

  /** The copy stays in the organisation of those who belong to it. `ended` runs when the dialog closes, in any way. */
  openCopy(template: Project, ended?: () => void): void {
    const { currentUser } = this
    // allSettled does not reject, so `ended` runs whether the dialog is fulfilled or rejected.
    const open = (wishes: CreatorWishes) => void Promise.allSettled([this.open(wishes)]).then(ended)
    // Without an organisation to load, the dialog opens at once.
    if (!currentUser.isOwnerOf(template) || currentUser.isSelfUserOrg(template.owner)) open({ template })
    else
      void silently(async () =>
        open({ org: await this.orgStoreLoader.get.load(template.owner.id), template }),
      )
  }
}
