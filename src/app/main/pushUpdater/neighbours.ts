import { services } from '@/app/registry'
import type { Card, Id, Project, ProjectTask } from '@/services/records'

/** What the updater asks of the modules around an open board. */
interface Neighbours {
  boardContext: {
    /** Runs the filter of the board again, if there is one. */
    refreshFilter(): void
    /** Asks whether a changed card still belongs to what the filter shows. */
    refreshFilterAfterCardChange(card: Card): void
    clearPreviousProject(): void
    preventSavingPreviousProject(): void
  }
  projectTaskStore: {
    tryGet(id: Id): ProjectTask | null
    remove(task: ProjectTask): void
    loader(): { loadAllForProject(project: Project): Promise<unknown> }
  }
}

export const neighbours = services as unknown as Neighbours
