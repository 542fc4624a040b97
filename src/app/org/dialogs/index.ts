/*
 * Makes the dialog openers available as services. Each factory returns the very object from the
 * modals module, so direct importers and users of the services share one opener and the state
 * behind it.
 */
import { module } from '@/app/registry'
import { createTeamModal, orgCreatorModal, orgExportModal, teamSettingsModal } from './modals'

declare module '@/app/registry' {
  interface Services {
    createTeamModal: typeof createTeamModal
    orgCreatorModal: typeof orgCreatorModal
    orgExportModal: typeof orgExportModal
    teamSettingsModal: typeof teamSettingsModal
  }
}

export default module('orgDialogs')
  .factory('createTeamModal', () => createTeamModal)
  .factory('orgCreatorModal', () => orgCreatorModal)
  .factory('orgExportModal', () => orgExportModal)
  .factory('teamSettingsModal', () => teamSettingsModal)
