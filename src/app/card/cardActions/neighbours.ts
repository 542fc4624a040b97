import { services } from '@/app/registry'
import type { Id, Project, ProjectLogType, StreamItem } from '@/services/records'
import type { OnRefused } from './cardWrites'

/** What card writes change in modules that build on this one. */
interface Neighbours {
  /** Comments, logs and activities. */
  activityStore: {
    exists(id: Id): boolean
    upsert(item: StreamItem): unknown
    removeById(id: Id): void
  }
  projectLogTypeStore: { upsert(type: ProjectLogType): unknown }
  projectActions: {
    moveTo(
      project: Project,
      org: { id: number; type?: string },
      team: { id: number } | null | undefined,
      isCopy: boolean,
      done?: (project: Project) => void,
      failed?: OnRefused,
    ): void
  }
}

export const neighbours = services as unknown as Neighbours
