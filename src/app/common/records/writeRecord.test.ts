/*
 * Runs `writeRecord` against a `RecordStore` with a sender that answers only when told to, so that
 * a test decides when and in which order answers arrive. `setUp` puts one note in a fresh store;
 * `write` changes its text at once and later replaces it by the answer. A request that goes out
 * adds an entry to `answers`, whose length thus tells what was sent from what still waits for the
 * lock.
 */
import { expect, it, vi } from 'vitest'
import { ApiFailure, type OnFailure, type Send } from '@/services/apiTypes'
import { RecordStore } from '@/store'
import { writeRecord } from './writeRecord'

interface Note {
  id: number
  text: string
  _temp?: boolean
}

function setUp() {
  const store = new RecordStore<Note>()
  const note = store.insert({ id: 1, text: 'old' })
  const answers: { text: string; succeed: () => void; fail: () => void }[] = []
  // `tell` hears the outcome together with the state of the lock at that moment, which shows
  // whether the record was free before the caller heard.
  const write = (text: string, tell?: (outcome: string) => void) =>
    writeRecord<Note, string>(store, note, {
      change(held) {
        const before = held.text
        store.update(held, { text })
        return () => void store.update(held, { text: before })
      },
      send: () =>
        ((success: (answer: string) => void, failure: OnFailure) => {
          const succeed = () => success(`${text} saved`)
          answers.push({ text, succeed, fail: () => failure(new ApiFailure(400)) })
        }) as Send,
      save: (answer, held) => void store.update(held, { text: answer }),
      done: () => tell?.(`done, ${store.isLocked(note) ? 'locked' : 'free'}`),
      failed: (failure) =>
        tell?.(`${failure?.status ?? 'not sent'}, ${store.isLocked(note) ? 'locked' : 'free'}`),
    })
  return { store, note, write, answers }
}

it('sends what waited for the same write together, and keeps the order of sending', async () => {
  const { store, note, write, answers } = setUp()
  write('one')
  write('two')
  write('three')
  expect(answers.map(({ text }) => text)).toEqual(['one'])
  answers[0].succeed()
  await vi.waitFor(() => expect(answers).toHaveLength(3))

  // The third answer arrives before the second but is saved after it, as a write waits for the one
  // sent before. Otherwise the note would end as 'two saved'.
  answers[2].succeed()
  answers[1].succeed()
  await vi.waitFor(() => expect(store.isLocked(note)).toBe(false))
  expect(note.text).toBe('three saved')
})

it('takes back what was refused, frees the record and then tells', async () => {
  const { note, write, answers } = setUp()
  const tell = vi.fn()
  write('one', tell)
  expect(note.text).toBe('one')
  answers[0].fail()
  await vi.waitFor(() => expect(tell).toHaveBeenCalledWith('400, free'))
  expect(note.text).toBe('old')

  write('two', tell)
  answers[1].succeed()
  await vi.waitFor(() => expect(tell).toHaveBeenLastCalledWith('done, free'))
  expect(note.text).toBe('two saved')
})

it('frees a record that left the store meanwhile, and sends nothing for one that nobody has saved', async () => {
  const { store, note, write, answers } = setUp()
  const tell = vi.fn()
  write('one', tell)
  store.remove(note)
  // The store no longer has the note, so `save` is skipped, but the lock must be released and
  // `done` called all the same.
  answers[0].succeed()
  await vi.waitFor(() => expect(tell).toHaveBeenCalledWith('done, free'))
  expect(store.count()).toBe(0)

  note._temp = true
  write('two', tell)
  // `failed` gets no status here, and is called before `write` returns, so there is nothing to
  // wait for.
  expect(tell).toHaveBeenLastCalledWith('not sent, free')
  expect(answers).toHaveLength(1)
})
