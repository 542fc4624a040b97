import { vi } from 'vitest'

// By themselves these give up after one second, which a busy machine outruns. `expect.poll` has this patience, too.
const timeout = 30_000

const { waitFor, waitUntil } = vi
type Options = Parameters<typeof waitFor>[1]

const patient = (options: Options): Options =>
  typeof options === 'number' ? options : { timeout, ...options }
vi.waitFor = (condition, options) => waitFor(condition, patient(options))
vi.waitUntil = (condition, options) => waitUntil(condition, patient(options))
