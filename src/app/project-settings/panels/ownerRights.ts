import { live } from '@/app/live'
import { services } from '@/app/registry'
import type { Project } from '@/services/records'

/** Whether the user belongs to the workspace's owner, and not as a contractor. */
export const isInsider = (project: Project): boolean => (live(project).owner.permission ?? 0) > 0

/** Whether the user has a say in what the owner's workspaces share. */
export const mayManageShared = (project: Project): boolean =>
  project.owner.type === 'org' && services.currentUser.isOwnerOf(project) && isInsider(project)
