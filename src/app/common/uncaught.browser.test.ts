/*
 * Clicks a button in a small Vue app whose handler rejects, and counts how often the plugin passes
 * the error on to `reportError`.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { createApp, h } from 'vue'
import '@/app/common'
import { ApiFailure, type Send } from '@/services/apiTypes'
import { Dismissed } from './modal'
import { write } from './records/write'
import { reportUncaught } from './uncaught'

/**
 * Calls the failure callback at once with a 403, so `write` is refused without a server.
 */
const refusing = ((_done, failed) => failed!(new ApiFailure(403))) as Send

// The number is the expected count of reports. In the last row `BigInt('x')` throws a new
// SyntaxError while the refusal is being handled; excuses belong to single error objects, so this
// one is reported.
it.each([
  ['a refused write', () => write({ send: refusing, failed() {} }).then(String), 0],
  ['a dismissed dialog', () => Promise.reject(new Dismissed()), 0],
  ['a failure that nobody was told', () => Promise.reject(new ApiFailure(500)), 1],
  ['a fault after a write', () => write({ send: refusing, failed() {} }).catch(() => BigInt('x')), 1],
])('%s in a handler is reported as uncaught or not', async (_name, handle, reports) => {
  const report = vi.spyOn(window, 'reportError').mockImplementation(() => {})
  onTestFinished(() => report.mockRestore())
  const onClick = vi.fn(handle)
  const element = document.createElement('div')
  createApp(() => h('button', { onClick }))
    .use(reportUncaught)
    .mount(element)
  element.querySelector('button')!.click()
  await vi.waitFor(() => expect(onClick.mock.settledResults[0].type).toBe('rejected'))
  expect(report).toHaveBeenCalledTimes(reports)
})
