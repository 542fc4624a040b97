import { onScopeDispose } from 'vue'

/** A timer that each call starts again, and that ends with the component. */
export function useTimer(step: () => void, delay: number): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(timer))
  return () => {
    clearTimeout(timer)
    timer = setTimeout(step, delay)
  }
}
