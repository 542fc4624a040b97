/*
 * Plays the server by hand: each request waits in a list until the test ends it, while the record
 * itself stays as it was.
 */
import { expect, it } from 'vitest'
import { useChanges } from './useChanges'

it('shows a choice at once, sends each after the one before, and takes back a refused one', async () => {
  const record = { emails: true, news: true }
  const requests: { changes: object; done(): void; fail(reason: Error): void }[] = []
  const changes = useChanges(
    () => record,
    (changes) => new Promise<void>((done, fail) => requests.push({ changes, done, fail })),
  )
  const turn = () => new Promise((resolve) => setTimeout(resolve))
  changes.write({ emails: false })
  changes.write({ news: false })
  await turn()
  expect(changes.shown.value).toEqual({ emails: false, news: false })
  expect(requests).toMatchObject([{ changes: { emails: false } }])

  // Dropping the refused choice uncovers the record's own true, while news, still pending, stays
  // laid over it.
  requests[0].fail(new Error('Refused'))
  await turn()
  expect(changes.shown.value).toEqual({ emails: true, news: false })
  expect(requests[1].changes).toEqual({ news: false })
})
