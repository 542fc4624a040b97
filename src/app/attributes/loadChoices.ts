import { quietly } from '@/app/common/records/write'
import type { Send } from '@/services/apiTypes'

/** There are none when they could not be loaded, either. */
export type OnChoices = (choices: unknown[], hasFailed?: boolean) => void

export function loadChoices(send: Send, done: OnChoices): void {
  quietly<unknown[]>(send).then(
    (choices) => done(choices),
    () => done([], true),
  )
}
