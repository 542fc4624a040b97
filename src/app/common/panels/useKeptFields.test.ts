/*
 * Opens forms on one shared record and checks what is kept, sent and shown. The record doubles as
 * the server's: loading does nothing, and a successful send writes into it. Only the question
 * about whose text stays is mocked.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { reactive } from 'vue'
import { session } from '@/store'
import { askWhoseText } from '../text/composing/whoseText'
import { useKeptFields } from './useKeptFields'

vi.mock('../text/composing/whoseText', () => ({ askWhoseText: vi.fn() }))

const org = reactive({ name: 'Acme', description: 'Lamps' })
const open = () => {
  const texts = useKeptFields(
    'org',
    () => ({ ...org }),
    () => Promise.resolve(),
  )
  return { texts, name: texts.field('name'), description: texts.field('description') }
}
const send = vi.fn((changes: Partial<typeof org>) => Promise.resolve(Object.assign(org, changes)))

beforeEach(async () => {
  vi.clearAllMocks()
  await session.end()
  Object.assign(org, { name: 'Acme', description: 'Lamps' })
})

it('sends only what was typed, and keeps it for the next form until it is saved or dropped', async () => {
  open().description.value = 'Lamps and oil'
  org.name = 'Acme Group'
  const { texts, name, description } = open()
  expect([texts.isTyped, name.value, description.value]).toEqual([true, 'Acme Group', 'Lamps and oil'])

  // A refused send rejects before the sent text becomes the new original, so the field still
  // counts as typed and the next save sends it again.
  send.mockRejectedValueOnce(new Error('Refused'))
  await expect(texts.save(send)).rejects.toThrow()
  expect(texts.isTyped).toBe(true)
  await texts.save(send)
  expect(send).toHaveBeenLastCalledWith({ description: 'Lamps and oil' })
  expect(texts.isTyped).toBe(false)

  name.value = 'Oops'
  texts.discard()
  // Nothing is kept after the discard, so this save returns without sending and the count stays at
  // 2.
  await texts.save(send)
  expect([name.value, send.mock.calls.length]).toEqual(['Acme Group', 2])
})

// Taking theirs makes the original and the edited text both Theirs, which leaves no change to
// send. The last two answers reject the save, so Mine stays typed.
it.each([
  ['mine', [{ description: 'Mine' }], 'Mine', false],
  ['theirs', [], 'Theirs', false],
  ['edit', [], 'Mine', true],
  [undefined, [], 'Mine', true],
] as const)('a text that both have changed: %s', async (choice, sent, shown, isTyped) => {
  const { texts, description } = open()
  description.value = 'Mine'
  org.description = 'Theirs'
  vi.mocked(askWhoseText).mockResolvedValueOnce(choice)
  await texts.save(send).catch(() => {})
  expect(askWhoseText).toHaveBeenCalledWith('Mine', 'Theirs')
  expect([send.mock.calls.flat(), description.value, texts.isTyped]).toEqual([sent, shown, isTyped])
})

it('sends what stood there at the press, and keeps what is typed since', async () => {
  const { texts, name } = open()
  name.value = 'Acme 2'
  const saving = texts.save(send)
  // The save has already copied Acme 2 when this is typed. Afterwards Acme 2 is the original, and
  // Acme 27 differs from it.
  name.value = 'Acme 27'
  await saving
  expect(send).toHaveBeenCalledExactlyOnceWith({ name: 'Acme 2' })
  expect([name.value, texts.isTyped]).toEqual(['Acme 27', true])
})
