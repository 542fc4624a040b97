/*
 * Groups cards by their workspace, comparing project_id with the ids of the seeds.
 */
import { _ } from '@/app/common/translation'
import type { GroupBySpec, Project } from '@/services/records'
import type { Grouped } from './GroupBy'
import { SeededGroupBy } from './SeededGroupBy'

export class ProjectsGroupBy extends SeededGroupBy<Project> {
  constructor(spec: GroupBySpec, view: Grouped, given?: readonly (Project | null | undefined)[] | null) {
    // Gaps are dropped first because the callbacks below read the id of each seed. Without seeds,
    // all cards are ungrouped.
    const seeds = given?.filter((project) => !!project) ?? []
    super(spec, view, {
      seeds,
      idPrefix: 'card-group-project-auto-',
      groupOf: ({ id, title }) => ({ title, project_id: id }),
      seedsOf: (card) => seeds.filter(({ id }) => id === card.project_id),
    })
  }

  getLabel(): string {
    return _('Workspaces')
  }
}
