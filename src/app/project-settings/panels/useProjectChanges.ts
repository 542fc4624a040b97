import { useChanges } from '@/app/common/panels'
import { promised } from '@/app/common/records/write'
import { services } from '@/app/registry'
import type { Project } from '@/services/records'

export const useProjectChanges = (project: Project) =>
  useChanges(
    () => project,
    (changes) =>
      promised<void>((done, failed) => services.projectActions.update(project, changes, done, failed)),
  )
