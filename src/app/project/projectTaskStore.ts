/*
 * Holds schedules by project and loads them along with their template cards. A load asks for the
 * list, then for the templates not yet in the card store, and last drops the schedules that the
 * answer lacks.
 */
import { withServices } from '@/app/registry'
import type { ProjectTask } from '@/services/records'
import { silently, Store, StoreLoader } from '@/store'

/** Schedules by which the server makes new cards from a template card. */
export class ProjectTaskStore extends Store<ProjectTask, ProjectTaskStoreLoader> {
  override typeName = 'projectTask'

  scopedByProject({ id }: { id: number }): this {
    return this.scoped({ project_id: id })
  }
}

export class ProjectTaskStoreLoader extends withServices(
  StoreLoader<ProjectTaskStore>,
  'cardStore',
  'project_recurring_cardsService',
) {
  /** The complete list: what it lacks is gone. */
  loadAllForProject(project: { id: number }): Promise<ProjectTask[]> {
    return silently(async () => {
      const { list_recurring_cards } = this.project_recurring_cardsService
      const result = await this._loadMany(list_recurring_cards, { project_id: project.id })
      const missing = result.filter(({ template_id }) => !this.cardStore.exists(template_id))
      const { get } = this.cardStore.loader()
      // One template that cannot be loaded must not fail the whole list, hence no `Promise.all`.
      await Promise.allSettled(missing.map(({ template_id }) => get(template_id)))
      // The scope matters: the answer covers one project, so unscoped this would remove the
      // schedules of the others.
      this.store.scopedByProject(project).removeAllNotMatching(result)
      return result
    })
  }
}
