import { appEvents } from '@/app/common/appEvents'
import { closeWithPage } from '@/app/common/layers/closing'
import { services } from '@/app/registry'
import type { Project } from '@/services/records'
import { Matchers, nextTask } from '@/store'

declare module '@/app/common/appEvents' {
  interface AppEvents {
    /** The workspace is closed to the user now. Its records leave the stores next. */
    projectLost: [project: Project]
  }
}

/** Nothing of a workspace that is closed to the user stays on this device. */
export async function forgetProject(project: Project): Promise<void> {
  const { appContext, boardContext, projectLocalStorage, projectOfflineAvailability, projectStore, router } =
    services
  if (!projectStore.exists(project.id)) return
  appEvents.emit('projectLost', project)
  await nextTask()
  if (boardContext.isActiveProject(project.id)) {
    closeWithPage()
    // Its page says why there is no board any more.
    await router.reload()
    await nextTask()
  }
  const cardIds = await projectLocalStorage.forget(project)
  removeDefinitions(project, cardIds)
  projectOfflineAvailability.setAvailability(project, false)
  projectStore.removeAll({ id: project.id })
  appContext.notify()
}

/** Those of an organisation stay for its other workspaces. */
function removeDefinitions({ id: project_id }: Project, cardIds: unknown[]): void {
  const {
    cardGroupStore,
    cardGroupTypeStore,
    cardModelStore,
    cardStateStore,
    projectLogTypeStore,
    projectMemberStore,
    projectStore,
    requestFormStore,
    viewStore,
  } = services
  const isElsewhere = (id: number) => id !== project_id && projectStore.exists(id)
  const ofProject = { used_by: (ids?: number[]) => !!ids?.includes(project_id) && !ids.some(isElsewhere) }
  const types = Matchers.any(cardGroupTypeStore.removeAll(ofProject).map(({ id }) => id))
  const isOnBoard = Matchers.any(cardIds)
  const groups = cardGroupStore.removeAll(
    ({ type_id, parent_id }, meta) => types(type_id, meta) || isOnBoard(parent_id, meta),
  )
  cardStateStore.removeAll({ id: Matchers.any(groups.map(({ id }) => id)) })
  for (const store of [cardModelStore, projectLogTypeStore]) store.removeAll(ofProject)
  for (const store of [projectMemberStore, requestFormStore, viewStore]) store.removeAll({ project_id })
}
