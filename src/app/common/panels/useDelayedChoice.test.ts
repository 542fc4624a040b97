/*
 * Runs the delayed choice on fake timers, in a scope of its own that stands for the panel. Writes
 * are collected and ended by hand, so that a test decides when each succeeds or fails.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { useDelayedChoice } from './useDelayedChoice'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function setUp() {
  const writes: { value: string; done(): void; fail(): void }[] = []
  const scope = effectScope()
  const choice = scope.run(() =>
    useDelayedChoice(
      () => 'stored',
      (value: string) => new Promise<void>((done, fail) => writes.push({ value, done, fail })),
    ),
  )!
  return { choice, writes, scope }
}

it('writes every choice in its turn, and is saved only when the last one is', async () => {
  const { choice, writes } = setUp()
  choice.value = 'a'
  choice.value = 'b'
  await vi.advanceTimersByTimeAsync(999)
  expect(writes).toEqual([])
  // The delay of b has run out as well, but b still waits for the write of a.
  await vi.advanceTimersByTimeAsync(5000)
  expect(writes).toMatchObject([{ value: 'a' }])
  writes[0].done()
  await vi.advanceTimersByTimeAsync(0)
  // The end of a changes no state, because b is the choice that shows by then.
  expect([choice.state, choice.value, writes[1].value]).toEqual(['updating', 'b', 'b'])
  writes[1].done()
  await vi.advanceTimersByTimeAsync(0)
  expect(choice.state).toBe('saved')
})

it('writes at once when its panel goes, and shows the stored value after a refusal', async () => {
  const { choice, writes, scope } = setUp()
  choice.value = 'a'
  // Stopping the scope ends the delay, so the write starts though no time passes.
  scope.stop()
  await vi.advanceTimersByTimeAsync(0)
  writes[0].fail()
  await vi.advanceTimersByTimeAsync(0)
  expect([choice.state, choice.value]).toEqual(['init', 'stored'])
})
