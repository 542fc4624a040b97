import type { Page } from 'playwright'

/**
 * Fails the benchmark when 100 changes of the view leave something behind. `change` is counted down to 1, so every
 * series ends alike. The page names the classes whose instances are counted in `window.kinds`.
 */
export async function leavesNothing(page: Page, change: (number: number) => Promise<unknown>): Promise<void> {
  const client = await page.context().newCDPSession(page)
  async function countOf(kind: string): Promise<number> {
    const objectGroup = 'counted'
    const { result } = await client.send('Runtime.evaluate', {
      expression: `kinds.${kind}.prototype`,
      objectGroup,
    })
    const { objects } = await client.send('Runtime.queryObjects', {
      prototypeObjectId: result.objectId!,
      objectGroup,
    })
    await client.send('Runtime.releaseObjectGroup', { objectGroup })
    return Number(/\d+/.exec(objects.description!)![0])
  }
  async function heldAfter(changes: number) {
    for (let number = changes; number > 0; number--) await change(number)
    await page.waitForTimeout(2000)
    const held: Record<string, number> = {}
    for (const kind of await page.evaluate<string[]>('Object.keys(kinds)')) held[kind] = await countOf(kind)
    await client.send('HeapProfiler.collectGarbage')
    const { jsEventListeners: listeners, nodes } = await client.send('Memory.getDOMCounters')
    return Object.assign(held, { listeners, nodes })
  }

  console.log('what is held before and after 100 changes of the view')
  await page.mouse.move(0, 0)
  const before = await heldAfter(6)
  // The engine may keep the last view for a while. What was really left behind is there at every look.
  const looks = [await heldAfter(100), await heldAfter(6), await heldAfter(6), await heldAfter(6)]
  const after = Object.fromEntries(
    Object.keys(before).map((what) => [what, Math.min(...looks.map((held) => held[what]))]),
  )
  for (const what of Object.keys(before)) {
    // A few come and go with the engine's caches. One that a single mode left behind would add 33.
    const isLeft = after[what] > before[what] + 10
    if (isLeft) process.exitCode = 1
    const figures = [before, after].map((held) => String(held[what]).padStart(12)).join('')
    console.log(`${what.padEnd(58)}${figures} ${isLeft ? 'LEFT BEHIND' : 'ok'}`)
  }
}
