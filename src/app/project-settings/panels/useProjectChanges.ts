/*
 * Hands `useChanges` a getter for the project and a callback that passes changes to
 * `projectActions.update`.
 */
import { useChanges } from '@/app/common/panels'
import { services } from '@/app/registry'
import type { Project } from '@/services/records'

export const useProjectChanges = (project: Project) =>
  useChanges(
    () => project,
    (changes) => services.projectActions.update(project, changes),
  )
