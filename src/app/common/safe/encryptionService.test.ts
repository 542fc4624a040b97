/*
 * Checks that `Encryption` restores text, keeps its stored format and handles the answers to its
 * password question. The second test puts a mock in place of the dialog. The mock never runs the
 * validator, so the test fetches it from the recorded call and runs it by hand.
 */
import { expect, it, vi } from 'vitest'
import { Encryption } from './encryptionService'

it('gives a value back to those who know its password', () => {
  const encryption = new Encryption()
  const value = 'Übermorgen um acht, Hintereingang 🗝'
  const encrypted = encryption.encrypt(value, 'päss')
  // Stored values depend on every bit of this.
  expect(encryption.encrypt('hello', 'secret')).toBe('2c3526b75b')
  // Two hex digits for each UTF-8 byte and nothing more: the 5 bytes of 'hello' give 10 digits.
  expect(encrypted).toHaveLength(2 * new TextEncoder().encode(value).length)
  expect(encryption.decrypt(encrypted, 'päss')).toBe(value)
  expect(encryption.decrypt(encrypted, 'pass')).not.toBe(value)
})

it('asks for the password until it fits', async () => {
  const input = vi.fn()
  const encryption = new Encryption({ swalService: { input } })
  // At 22 bytes it is long enough for a wrong password to show; a very short value might still
  // decode as valid text.
  const encrypted = encryption.encrypt('Hintereingang, um acht', 'right')
  const [opened, cancelled] = [vi.fn(), vi.fn()]

  input.mockResolvedValueOnce('right')
  encryption.askPasswordAndDecrypt(encrypted, opened, cancelled)
  const { inputValidator } = input.mock.calls[0][2] as { inputValidator: (text: string) => Promise<void> }
  await expect(inputValidator('wrong')).rejects.toThrow('Wrong password')
  await inputValidator('right')
  expect(opened).toHaveBeenCalledExactlyOnceWith('Hintereingang, um acht', 'right')

  // An empty answer and a dismissed dialog both count as cancelling, hence two calls.
  input.mockResolvedValueOnce('').mockRejectedValueOnce(new Error('dismissed'))
  encryption.askPasswordAndDecrypt(encrypted, opened, cancelled)
  encryption.askPasswordAndDecrypt(encrypted, opened, cancelled)
  // The method returns no promise to await, so the test polls.
  await vi.waitFor(() => expect(cancelled).toHaveBeenCalledTimes(2))
  expect(opened).toHaveBeenCalledOnce()
})
