import { effectScope, onScopeDispose, watch, type EffectScope } from 'vue'
import { services } from '@/app/registry'
import { session } from '@/store'
import { attempt } from './localValue'

const prefix = 'typed:'

/** What keeps each copy up to date. It goes on after its form, until there is nothing to keep. */
const followers = new Map<string, EffectScope>()

const keys = (): string[] =>
  attempt(() => Object.keys(sessionStorage).filter((name) => name.startsWith(prefix))) ?? []

/** Whether this tab has something that was begun and not sent, of that name if one is given. */
export const hasTabCopy = (name?: string): boolean => keys().some((key) => !name || key === prefix + name)

session.onEnd(() => {
  for (const follower of followers.values()) follower.stop()
  followers.clear()
  for (const key of keys()) sessionStorage.removeItem(key)
})

type Copy<Typed> = [person: number | null, typed?: Typed]

const read = <Typed>(key: string): Copy<Typed> =>
  attempt(() => JSON.parse(sessionStorage.getItem(key) ?? '[]') as Copy<Typed>) ?? [null]

/** For what is given up without its form. Answers what it was. */
export function dropTabCopy<Typed>(name: string): Typed | undefined {
  const [, typed] = read<Typed>(prefix + name)
  attempt(() => sessionStorage.removeItem(prefix + name))
  return typed
}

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
  const [person, typed] = read<Typed>(key)
  followers.get(key)?.stop()
  const follower = effectScope(true)
  followers.set(key, follower)
  let isGone = false
  const end = () => {
    follower.stop()
    if (followers.get(key) === follower) followers.delete(key)
  }
  const follow = () =>
    watch(
      () => JSON.stringify(current(), withoutFiles) as string | undefined,
      (text) => {
        attempt(() => {
          if (text) sessionStorage.setItem(key, `[${currentUser.id},${text}]`)
          else sessionStorage.removeItem(key)
        })
        if (isGone && !text) end()
      },
      // The form may go at the moment in which it is sent.
      { flush: 'sync' },
    )
  follower.run(follow)
  onScopeDispose(() => {
    isGone = true
    if (!current()) end()
  })
  return person === currentUser.id ? typed : undefined
}
