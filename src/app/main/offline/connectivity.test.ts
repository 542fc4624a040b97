/*
 * Checks how `Connectivity` turns the device's network events into reports, and whom it tells. A
 * bare `EventTarget` stands in for the window, so a test fires `online` and `offline` itself, and
 * fake timers decide how long a loss lasts.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { appEvents } from '@/app/common/appEvents'
import { Screen } from '@/app/screen'
import { Connectivity } from './connectivity'

let device: EventTarget
let connectivity: Connectivity

beforeEach(() => {
  vi.useFakeTimers()
  // A new target for each test cuts off the listeners of earlier instances, which never remove
  // them. Both stubs must stand before the constructor runs, as it reads `navigator.onLine` and
  // listens at once.
  device = new EventTarget()
  vi.stubGlobal('navigator', { onLine: true })
  vi.stubGlobal('addEventListener', device.addEventListener.bind(device))
  connectivity = new Connectivity()
})
afterEach(() => void vi.useRealTimers())

const report = (event: 'online' | 'offline') => device.dispatchEvent(new Event(event))

it('reports a lost network only when it stays away', () => {
  const heard: boolean[] = []
  appEvents.on('connectivityChanged', (connected) => heard.push(connected))
  report('offline')
  // 2900 ms is just short of the 3000 ms delay: the timer is cleared, `connected` never changed,
  // and so the recovery is silent, too.
  vi.advanceTimersByTime(2900)
  report('online')
  vi.advanceTimersByTime(5000)
  expect(heard).toEqual([])

  report('offline')
  vi.advanceTimersByTime(3000)
  expect(connectivity.connected).toBe(false)
  report('online')
  expect(heard).toEqual([false, true])
})

it('tells screens for as long as they live', () => {
  const screen = new Screen()
  const back = vi.fn()
  const both = vi.fn()
  connectivity.notifyConnectionLost()
  connectivity.once(screen, back)
  connectivity.watch(screen, both, true)
  connectivity.notifyConnectionRecovered()
  connectivity.notifyConnectionLost()
  screen.end()
  connectivity.notifyConnectionRecovered()
  expect(back).toHaveBeenCalledOnce()
  expect(both.mock.calls).toEqual([[false], [true], [false]])
})
