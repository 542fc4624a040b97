/*
 * Saves the sharing settings of a project on top of what the server holds. `settingsToSave` gets
 * the user's edits and a way to read the stored values, a newly chosen level is laid over its
 * result, and `write` sends it all. `sharingOf` gives projects one form, for reading before the
 * save as well as for the look-up that goes with it.
 */
import { settingsToSave } from '@/app/common/panels/changesToSave'
import { changesOf, type Edits } from '@/app/common/panels/mergeEdits'
import { ifChanged, write } from '@/app/common/records/write'
import { services } from '@/app/registry'
import type { Project } from '@/services/records'
import { levelOf, sharingLevels, type SharingSettings } from './sharingSettings'

/**
 * Missing flags become false and missing roles null, so that an absent value and an empty one
 * compare as equal.
 */
export const sharingOf = (project: Project): SharingSettings => ({
  is_public: !!project.is_public,
  team_members_can_observe: !!project.team_members_can_observe,
  team_members_can_autojoin: !!project.team_members_can_autojoin,
  default_org_member_role_id: project.default_org_member_role_id ?? null,
  public_role_id: project.public_role_id ?? null,
})

/** Saves who may see a workspace. The settings are sent together. */
export async function saveSharing(project: Project, edits: Edits<SharingSettings>): Promise<Project> {
  const { projectStore, projectsService, roleStore } = services
  const { update_project, update_project_access } = projectsService
  const loader = projectStore.loader()
  const read = () => loader.get.load(project.id).then(sharingOf)
  const settings = await settingsToSave({ ...edits, read })
  // A level is one choice: all that belongs to it holds, whatever others have chosen meanwhile.
  const level = levelOf(edits.edited)
  // Later arguments win: the level's settings replace the merged ones, and the user's own changes
  // replace those of the level.
  if (level !== levelOf(edits.original))
    Object.assign(settings, sharingLevels()[level].settings, changesOf(edits))
  const values = { ...settings, project_id: project.id }
  const isOfOrg = project.owner.type === 'org'
  return write({
    send: (isOfOrg ? update_project_access.prepare(values) : update_project.prepare(values)).put,
    lookUp: ifChanged(projectsService.get_project(project.id).get, settings, sharingOf),
    save: (answer: Project) => projectStore.upsert(loader.sideLoad(answer)),
    // The roles are loaded again only for a project of an org, and nobody waits for them.
    done: () => void (isOfOrg && roleStore.loader().loadAllForProject(project)),
  })
}
