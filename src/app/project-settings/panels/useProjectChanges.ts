import { computed, shallowRef } from 'vue'
import { alerting } from '@/app/common/records/write'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import type { Project } from '@/services/records'

/** Settings of a workspace that show as soon as they are chosen, and go back when the server refuses them. */
export function useProjectChanges(project: Project) {
  const { projectActions } = useServices()
  const pending = shallowRef<Partial<Project>[]>([])
  const shown = computed(() => Object.assign({}, live(project), ...pending.value) as Project)

  function write(changes: Partial<Project>, done?: () => void): void {
    pending.value = [...pending.value, changes]
    const settle = () => (pending.value = pending.value.filter((other) => other !== changes))
    const finish = () => {
      settle()
      done?.()
    }
    projectActions.update(project, changes, finish, alerting(settle))
  }
  return { shown, write }
}
