import { computed, onScopeDispose, ref, watch, type ComputedRef } from 'vue'

const SLICE = 10
const PAUSE = 50
/** Lists that may grow in one frame. */
const TURNS = 5

const waiting = new Set<() => void>()
let turns = 0
let frame = 0

function nextFrame(): void {
  frame = 0
  turns = 0
  const steps = [...waiting].slice(0, TURNS)
  for (const step of steps) waiting.delete(step)
  steps.forEach(take)
}

function take(step: () => void): void {
  frame ||= requestAnimationFrame(nextFrame)
  if (turns >= TURNS) waiting.add(step)
  else {
    turns++
    step()
  }
}

/**
 * The part of a long list that shows by now: ten items at first, then ten more at a time. Lists grow in turns, so that
 * thirty of them leave time for the user. A list that is complete stays so, unless very many items join at once.
 */
export function useGradualList<Item>(all: () => readonly Item[]): ComputedRef<readonly Item[]> {
  const limit = ref(0)
  let timer: ReturnType<typeof setTimeout> | undefined

  function grow(): void {
    limit.value += SLICE
    if (limit.value < all().length) timer = setTimeout(() => take(grow), PAUSE)
  }
  function start(): void {
    clearTimeout(timer)
    waiting.delete(grow)
    take(grow)
  }
  start()
  watch(
    () => all().length,
    (length, before) => {
      if (limit.value >= before && length <= before + SLICE) limit.value = Math.max(limit.value, length)
      else if (length > limit.value) start()
    },
    { flush: 'sync' },
  )
  onScopeDispose(() => {
    clearTimeout(timer)
    waiting.delete(grow)
  })
  return computed(() => (all().length > limit.value ? all().slice(0, limit.value) : all()))
}
