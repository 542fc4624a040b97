/*
 * Checks the Markdown written for a picture, and how often its address is tried, with a fake Image
 * and fake timers in place of network and waiting.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { isServed } from './isServed'
import { pictureLine } from './pictureLine'

it('writes a picture whose name and address hold signs of Markdown', () => {
  expect(pictureLine({ name: 'a\\[1].png', url: '/f/a (1)<%20>.png' })).toBe(
    '![a\\\\\\[1\\].png](/f/a%20%281%29%3C%20%3E.png)',
  )
})

it.each([
  [3, true, 4],
  [Infinity, false, 16],
])('asks again for a picture that fails %d times', async (failures, result, expectedTries) => {
  let tries = 0
  vi.useFakeTimers()
  vi.stubGlobal(
    'Image',
    class {
      declare onload: () => void
      declare onerror: () => void
      set src(_: string) {
        // Answers as soon as src is set, so both handlers must be there before. With 3 failures,
        // tries 0 to 2 fail and the fourth loads.
        if (tries++ < failures) this.onerror()
        else this.onload()
      }
    },
  )
  onTestFinished(() => void vi.useRealTimers().unstubAllGlobals())
  const served = isServed('/f/a.png', () => true)
  // The 16 pauses of 200 * 1.2 ** n ms add up to about 17.5 seconds, so this passes them all.
  await vi.advanceTimersByTimeAsync(18_000)
  expect([await served, tries]).toEqual([result, expectedTries])
})
