import { services } from '@/app/registry'
import type { Id, Project, ProjectTask } from '@/services/records'

/** What the updater asks of a module that builds on this one. */
interface Neighbours {
  projectTaskStore: {
    tryGet(id: Id): ProjectTask | null
    remove(task: ProjectTask): void
    loader(): { loadAllForProject(project: Project): Promise<unknown> }
  }
}

export const neighbours = services as unknown as Neighbours
