import { shallowRef } from 'vue'

/** Shorter waits pass unnoticed. */
const latency = 200

const running = new Set<symbol>()
let timer: ReturnType<typeof setTimeout> | undefined

/** Whether the bar at the top of the page shows. */
export const isLoading = shallowRef(false)

/** Counts one more thing that the user waits for; the answer says that it has come. */
export function beginLoading(): () => void {
  const wait = Symbol('wait')
  running.add(wait)
  timer ??= setTimeout(() => (isLoading.value = true), latency)
  return () => {
    running.delete(wait)
    if (running.size) return
    clearTimeout(timer)
    timer = undefined
    isLoading.value = false
  }
}
