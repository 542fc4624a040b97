import { watch } from 'vue'
import { services } from '@/app/registry'
import { session } from '@/store'
import { attempt } from './localValue'

const prefix = 'typed:'

session.onEnd(() => {
  attempt(() => {
    const names = Object.keys(sessionStorage).filter((name) => name.startsWith(prefix))
    for (const name of names) sessionStorage.removeItem(name)
  })
})

/** Only this page has the files that were picked in it. */
const withoutFiles = (_key: string, value: unknown): unknown =>
  Array.isArray(value) ? value.filter((item) => !(item instanceof File)) : value

/**
 * Keeps what `current` answers through a reload, for this tab and person alone: phones end tabs, for instance while the
 * camera is open. Answers what there was before the reload.
 */
export function useTabCopy<Typed extends object>(
  name: string,
  current: () => Typed | undefined,
): Typed | undefined {
  const { currentUser } = services
  const key = prefix + name
  const [person, typed] = attempt(
    () => JSON.parse(sessionStorage.getItem(key) ?? '[]') as [number | null, Typed],
  ) ?? [null]
  watch(
    () => JSON.stringify(current(), withoutFiles) as string | undefined,
    (text) =>
      attempt(() => {
        if (text) sessionStorage.setItem(key, `[${currentUser.id},${text}]`)
        else sessionStorage.removeItem(key)
      }),
    // The form may go at the moment in which it is sent.
    { flush: 'sync' },
  )
  return person === currentUser.id ? typed : undefined
}
