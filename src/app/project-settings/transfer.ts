/*
 * Registers four dialogs as services: import, import errors, export and move. Each `open` passes
 * its data to `openModal` with a lazily loaded component and returns the dialog. Two do more than
 * that: the one for errors also clears them in the store, and the one for moving can tell a
 * callback about the end.
 */
import { lazy } from '@/app/common/lazy'
import { openModal, type OpenDialog } from '@/app/common/modal'
import { module, services } from '@/app/registry'
import type { Project } from '@/services/records'
import type { ExportScope } from './export/exportScope'

/**
 * The names must match those given to `factory` below. The types follow the constants, so a
 * changed `open` shows at its callers.
 */
declare module '@/app/registry' {
  interface Services {
    projectExportModal: typeof projectExportModal
    projectImportErrorsModal: typeof projectImportErrorsModal
    projectImportModal: typeof projectImportModal
    projectMoveModal: typeof projectMoveModal
  }
}

const online = { offline: false }
const ImportErrorsModal = lazy(() => import('./import/ImportErrorsModal.vue'), online)
const ProjectExportModal = lazy(() => import('./export/ProjectExportModal.vue'), online)
const ProjectImportModal = lazy(() => import('./import/ProjectImportModal.vue'), online)
const ProjectMoveModal = lazy(() => import('./move/ProjectMoveModal.vue'), online)

const projectImportModal = {
  open: (project: Project) => openModal(ProjectImportModal, { project }, { backdrop: 'static' }),
}

const projectImportErrorsModal = {
  /** Takes the errors off the workspace: they are told once. */
  open(project: Project): OpenDialog<unknown> {
    // Taken before the update below clears the field, so that the dialog still has the list. No
    // errors give an empty one.
    const errors = project.import_errors ?? []
    services.projectStore.update(project, { import_errors: null })
    return openModal(ImportErrorsModal, { errors })
  },
}

const projectExportModal = {
  // Without a scope the dialog gets an empty object, not undefined.
  open: (project: Project, scope: ExportScope = {}) => openModal(ProjectExportModal, { project, scope }),
}

const projectMoveModal = {
  /** `callback` runs when the dialog closes, in whatever way. */
  open(project: Project, callback?: () => void): OpenDialog<void> {
    const dialog = openModal(ProjectMoveModal, { project })
    // Passed for both outcomes, so a rejection runs it too. This makes a separate promise: the
    // caller gets the dialog itself and still has to handle its rejection.
    if (callback) dialog.then(callback, callback)
    return dialog
  },
}

/** The dialogs that bring cards into a workspace and out of it, and that take it elsewhere. */
export default module('project-transfer')
  .factory('projectImportModal', () => projectImportModal)
  .factory('projectImportErrorsModal', () => projectImportErrorsModal)
  .factory('projectExportModal', () => projectExportModal)
  .factory('projectMoveModal', () => projectMoveModal)
