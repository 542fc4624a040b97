import { lazy } from '@/app/common/lazy'
import { openModal, type OpenDialog } from '@/app/common/modal'
import type { Org } from '@/services/records'
import type { StoredTeam } from '../teamStore'

const online = { offline: false }
const CreateTeamModal = lazy(() => import('./CreateTeamModal.vue'), online)
const OrgCreatorModal = lazy(() => import('./OrgCreatorModal.vue'), online)
const OrgExportModal = lazy(() => import('./OrgExportModal.vue'), online)
const TeamSettingsModal = lazy(() => import('./TeamSettingsModal.vue'), online)

let creator: OpenDialog<unknown> | undefined

export const orgCreatorModal = {
  /** Takes the place of one that is open. Resolves when the dialog goes, in whatever way. */
  async open(): Promise<void> {
    creator?.dismiss('opened again')
    creator = openModal(OrgCreatorModal, {}, { backdrop: 'static', keyboard: false })
    await Promise.allSettled([creator])
  },
}

export const createTeamModal = {
  open: (org: Pick<Org, 'id' | 'name'>) => openModal(CreateTeamModal, { org }),
}

export const teamSettingsModal = {
  /** Resolves only when the user deletes the team. */
  open: (team: StoredTeam) => openModal(TeamSettingsModal, { team }),
}

export const orgExportModal = {
  open: (org: Pick<Org, 'id'>) => openModal(OrgExportModal, { org }, { size: 'small' }),
}
