/*
 * Checks what becomes of writes that come to nothing: who hears of it, with which failure, and
 * that nothing is sent about an unsaved card. Card actions report through a `failed` callback, the
 * other actions through a rejected promise. The retry test needs no client, as it feeds `write`
 * with prepared failures.
 */
import { expect, it, vi } from 'vitest'
import { openClient, refuseWrites } from '@/app/card/cardActions/testClient'
import type { Card } from '@/services/records'
import { ApiFailure, type Send } from '@/services/apiTypes'
import { sendAgain } from './sendOnce'
import { orAgain, write, type OnRefused } from './write'

type Writes = Record<string, (failed?: OnRefused) => unknown>
/**
 * Fills the place before `failed` in the calls below.
 */
const no = undefined
const notFound = () => Promise.resolve(undefined)

it('tells either the caller or the user of a refused write of a card', async () => {
  const { services: s, project, alerts } = await openClient('ada', 'spring-launch')
  const card = s.cardStore.scopedByParent(project.top_level_card, false).query().first()!
  // The client has modules of its own.
  const { alerting } = await import('./write')
  const writes: Writes = {
    field: (failed) => s.cardActions.setAttribute(card, 'Cost', 1, no, failed),
    comment: (failed) => s.cardActions.postComment(card, 'Hello', false, no, failed),
    deletion: (failed) => s.cardActions.delete(card, no, failed),
    batch: (failed) => s.cardActions.batch(project, 'archive', {}, {}, no, failed),
  }
  await refuseWrites()
  for (const [name, write] of Object.entries(writes)) {
    // The callback is the promise's own `resolve`, so the failure arrives here as a value. With a
    // callback given, the standard alert stays away.
    expect(await new Promise((failed) => write(failed)), name).toMatchObject({ status: 400 })
    expect(alerts, name).toEqual([])
    write()
    // Without a callback nothing tells the test when the write has ended, so it polls for the
    // alert.
    await vi.waitFor(() => expect(alerts, name).toEqual(['Not now']))
    await new Promise((tidy) => write(alerting(tidy)))
    // One alert is from the call without a callback, the other from `alerting`, which reports and
    // then calls `tidy`. `splice(0)` empties the list, which the next round expects to be empty.
    expect(alerts.splice(0), name).toEqual(['Not now', 'Not now'])
  }
})

it('tells the user of any other refusal, and then the caller', async () => {
  const { services: s, project, alerts } = await openClient('ada', 'spring-launch')
  const group = s.cardGroupStore.query().first()!
  const writes = {
    group: () => s.cardGroupActions.save(group),
    groupType: () => s.cardGroupTypeActions.create({ name: 'A', scope: 'project' }, null, project),
    cardType: () => s.cardModelActions.createInProject({ name: 'A' }, project),
    project: () => s.projectActions.updateGuide(project, 'A'),
  }
  await refuseWrites()
  for (const [name, write] of Object.entries(writes)) {
    await expect(write(), name).rejects.toMatchObject({ status: 400 })
    // No polling is needed: `perform` tells the user in its `finally`, before the promise is
    // rejected.
    expect(alerts.splice(0), name).toEqual(['Not now'])
  }
})

it("gives the server's reason for a refusal also when that got lost the first time", async () => {
  const failures = [new ApiFailure(502), new ApiFailure(400, { error: 'Taken' })]
  // Answers 502 and 400 by turns, so both ways of sending start with a lost answer and get the
  // refusal on the second attempt.
  const refuse = ((_done, failed) => failed!(failures[calls++ % 2])) as Send
  let calls = 0
  const failed = vi.fn()
  for (const steps of [{ send: sendAgain(refuse) }, { send: refuse, lookUp: orAgain(notFound, refuse) }])
    await expect(write({ ...steps, failed })).rejects.toMatchObject({ status: 400 })
  // Two ways with two requests make 4 calls, but `failed` runs once for each way, so 2: the 502 in
  // between is not reported.
  expect([calls, failed.mock.calls.length]).toEqual([4, 2])
})

it('sends nothing about a card that nobody has saved', async () => {
  const { services, project } = await openClient('ada', 'spring-launch')
  const { cardActions, cardGroupActions, cardStore } = services
  const board = project.top_level_card
  const card: Card = cardStore.createTemporaryCard(board, 'New', [])
  const writes: Writes = {
    update: (failed) => cardActions.update(card, { title: 'A' }, no, failed),
    delete: (failed) => cardActions.delete(card, no, failed),
    duplicate: (failed) => cardActions.duplicate(card, no, failed),
    link: (failed) => cardActions.createLink(card, board.id, false, null, null, no, failed),
    copy: (failed) => cardActions.moveTo(card, { board, isCopy: true }, { confirm: vi.fn(), failed }),
    // Here `confirm` agrees at once, so that the conversion gets as far as its write.
    convert: (failed) =>
      cardActions.moveTo(card, { org: project.owner }, { confirm: (yes) => yes(), failed }),
    log: (failed) => cardActions.addLog(card, { id: 1 }, [], null, no, failed),
    reminder: (failed) => cardActions.addReminder(card, [], '2030-01-01 10:00:00', no, failed),
    subscribe: (failed) => cardActions.toggleSubscribed(card, no, failed),
    request: (failed) => cardActions.createRequest(card, { id: 1 }, null, no, failed),
  }
  const sent = vi.spyOn(globalThis, 'fetch')
  for (const [name, write] of Object.entries(writes)) {
    // `failed` runs without a failure, since no request was made that could have one.
    expect(await new Promise((failed) => write(failed)), name).toBeUndefined()
  }
  await expect(cardGroupActions.create({ id: 1 }, card, 'A')).rejects.toThrow()
  expect(sent).not.toHaveBeenCalled()
  // Also a write that sends nothing must leave the card unlocked; `write` calls `release` on that
  // path too.
  expect(cardStore.isLocked(card)).toBe(false)
})
