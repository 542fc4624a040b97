/*
 * Runs one queue across the end of a session: its first request hangs, and the one waiting behind
 * it must be dropped, not sent afterwards.
 */
import { expect, it, vi } from 'vitest'
import { session } from '@/store/session'
import { makeTurns } from './makeTurns'

it('does not keep the next session waiting for a request of the last one, which nobody answers', async () => {
  const inTurn = makeTurns()
  const waiting = vi.fn(() => Promise.resolve())
  void inTurn(() => session.during(new Promise(() => {})))
  void inTurn(waiting)
  await session.end()
  expect(await inTurn(() => Promise.resolve('sent'))).toBe('sent')
  expect(waiting).not.toHaveBeenCalled()
})
