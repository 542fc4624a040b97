/*
 * Tries one action four times with the answers 403, 502, 403 and 200; their order matters, as what
 * one try leaves behind decides whether the next looks first.
 */
import { expect, it, vi } from 'vitest'
import { ApiFailure, type OnFailure, type Send } from '@/services/apiTypes'
import { sendUnlessDone } from './sendOnce'
import { quietly } from './write'

it('looks for what can be done only once: after a lost answer, and before the next try', async () => {
  const look = vi.fn<() => Promise<string | undefined>>()
  const answering = (status: number) => (done: (answer: string) => void, failed: OnFailure) =>
    status === 200 ? done('sent') : failed(new ApiFailure(status, {}))
  const press = (status: number) => quietly(sendUnlessDone('password', answering(status) as Send, look))

  await expect(press(403)).rejects.toMatchObject({ status: 403 })
  expect(look).not.toHaveBeenCalled()
  // A look that fails itself must not hide the 502.
  look.mockRejectedValueOnce(new ApiFailure(0))
  await expect(press(502)).rejects.toMatchObject({ status: 502 })
  // Found before sending, so this 403 is never met.
  look.mockResolvedValueOnce('found')
  expect(await press(403)).toBe('found')
  expect(await press(200)).toBe('sent')
  // Both looks stem from the 502.
  expect(look).toHaveBeenCalledTimes(2)
})
