/*
 * Follows one stay through a failed join, three connections and a change of page, with bare
 * emitters in place of the server and its rooms.
 */
import { expect, it, vi } from 'vitest'
import { replaceService } from '@/app/registry'
import { Screen } from '@/app/screen'
import { Emitter, nextTask } from '@/store'
import { roomFor } from './projectRoom'

const makeRoom = () => Object.assign(new Emitter<{ news: [string] }>(), { leave: vi.fn() })

it('is joined when the server comes, on each new connection, and left with the last board', async () => {
  const join = vi.fn().mockRejectedValue(new Error('No connection'))
  const server = new Emitter<{ connected: [] }>()
  replaceService('pushService', { join, onConnected: (callback) => server.on('connected', callback) })
  const [page, nextPage] = [new Screen(), new Screen()]
  const heard: unknown[] = []
  const stay = roomFor('launch', page)
  stay.on('news', (data) => heard.push(data))
  await stay.enter()

  const [first, second] = [makeRoom(), makeRoom()]
  // The same room twice, then another: a repeated room keeps its one listener, so two rounds give
  // 'first' twice and not more.
  for (const room of [first, first, second]) {
    join.mockResolvedValue(room)
    server.emit('connected')
    await new Promise((resolve) => setImmediate(resolve))
    room.emit('news', room === first ? 'first' : 'second')
  }
  page.end()
  second.emit('news', 'too late')
  // Comes before the delayed leave of the first page: visitors go from 1 to 2 and back to 1, so
  // the stay goes on.
  roomFor('launch', nextPage)
  await nextTask()
  expect([heard, second.leave.mock.calls]).toEqual([['first', 'first', 'second'], []])
  nextPage.end()
  await nextTask()
  expect(second.leave).toHaveBeenCalledOnce()
})
