import { useTimeoutFn } from '@vueuse/core'
import { shallowRef, type ShallowRef } from 'vue'
import { appEvents, type AppEvents } from '@/app/common/appEvents'
import { useScreen } from '@/app/screen'

const quietTime = 60

/** What `build` answers, built again after any of the events; a burst of them costs one time. */
export function useRebuilt<T>(build: () => T, events: (keyof AppEvents)[]): ShallowRef<T | undefined> {
  const screen = useScreen()
  const built = shallowRef<T>()
  const { start: rebuildSoon } = useTimeoutFn(() => (built.value = build()), quietTime)
  for (const event of events) screen.whenEnded(appEvents.on(event, () => rebuildSoon()))
  return built
}
