import { onTestFinished, vi } from 'vitest'
import type { TarselPushRoom } from '@/services/push/room'
import { delay } from '@/store/delay'

type Room = Pick<TarselPushRoom, 'on'>

/** `MORVANE_SEEDS=30 npm test` tries more of them, `MORVANE_SEEDS=17-17` a single one. */
const [last, first = 1] = (process.env.MORVANE_SEEDS ?? '2').split('-').map(Number).reverse()
export const seeds = Array.from({ length: last - first + 1 }, (_, index) => first + index)

/** The same row of numbers for the same seed. */
export function chance(seed: number) {
  let state = seed * 7919
  const random = (below: number) => {
    state = (state * 48_271) % (2 ** 31 - 1)
    return Math.floor((state / 2 ** 31) * below)
  }
  return { random, pick: <T>(list: readonly T[]): T => list[random(list.length)] }
}

/**
 * Until the test ends, some requests and answers of clients are late and overtake each other. Answers how to make the
 * news of a room late as well; that keeps its order.
 */
export function unevenNetwork(seed: number): (room: Room) => Room {
  const { random } = chance(seed)
  const lag = () => delay(random(5) ? 0 : random(200))
  const { fetch } = globalThis
  const spy = vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, options) => {
    if (!new Headers(options?.headers).get('X-SocketIO-SID')) return fetch(address, options)
    await lag()
    const answer = await fetch(address, options)
    await lag()
    return answer
  })
  onTestFinished(() => spy.mockRestore())
  return (room) => {
    let line: Promise<unknown> = Promise.resolve()
    return {
      on: <Data>(event: string, listener: (data: Data) => void) =>
        room.on<Data>(event, (data) => void (line = Promise.all([line, lag()]).then(() => listener(data)))),
    }
  }
}
