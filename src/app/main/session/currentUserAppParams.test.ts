/*
 * Runs the preferences against a fake user and a fake server whose answers the test releases one
 * by one. A choice shows on the user at once; `answer` then settles the oldest open request, as
 * refused or accepted.
 */
import { expect, it, vi } from 'vitest'
import { replaceService } from '@/app/registry'
import { ApiFailure } from '@/services/apiTypes'
import { CurrentUserAppParams } from './currentUserAppParams'

type Answer = (failure?: ApiFailure) => void

function start(app_params: Record<string, unknown>) {
  const reportFailure = vi.fn()
  replaceService('tarselServiceFactory', { reportFailure })
  const currentUser = {
    app_params,
    isAuthenticated: () => true,
    // Keeps the very `app_params` object it is given: a refused update corrects that object, which
    // the next update holds as its former value.
    set: (user: object) => void Object.assign(currentUser, user),
  }
  const answers: Answer[] = []
  const put = (done: () => void, failed: (failure: ApiFailure) => void) =>
    answers.push((failure) => (failure ? failed(failure) : done()))
  const userService = { update_app_params: () => ({ put }) }
  const params = new CurrentUserAppParams({ currentUser, userService } as never)
  const answer = async (failure?: ApiFailure) => {
    // The next request may go out only after the one before has settled.
    await vi.waitFor(() => expect(answers).not.toEqual([]))
    answers.shift()!(failure)
  }
  return { answer, currentUser, params, reportFailure }
}

it('takes back what the server refuses, and says so', async () => {
  const { answer, currentUser, params, reportFailure } = start({ home: false, sort: 'name' })
  params.set('home', true)
  params.set('home', false)
  params.set('home', true)
  params.set('sort', 'date')
  expect(currentUser.app_params).toEqual({ home: true, sort: 'date' })
  // The first refusal turns `home` back to false, also in what the second falls back on. The third
  // finds false shown instead of its own true and leaves it.
  for (let turn = 0; turn < 3; turn++) await answer(new ApiFailure(403))
  await answer()
  await vi.waitFor(() => expect(reportFailure).toHaveBeenCalledTimes(3))
  expect(currentUser.app_params).toEqual({ home: false, sort: 'date' })
})

// Status 0 counts as passing, so `set` keeps the value; `note` ignores even a 403.
it.each([
  ['a choice that got lost on its way', 'set', 0],
  ['what nobody has chosen', 'note', 403],
] as const)('keeps %s, without a word', async (_what, how, status) => {
  const { answer, currentUser, params, reportFailure } = start({})
  params[how]('sort', 'date')
  params.set('home', true)
  await answer(new ApiFailure(status))
  await answer()
  expect(currentUser.app_params).toEqual({ home: true, sort: 'date' })
  expect(reportFailure).not.toHaveBeenCalled()
})
