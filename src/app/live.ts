import { shallowRef, toRef, triggerRef, type Ref, type ShallowRef } from 'vue'
import type { Off } from '@/store/emitter'

interface StoreLike {
  parent?: StoreLike | null
  on(names: string | readonly string[], listener: (record?: object, ...rest: unknown[]) => void): Off
}

const signals = new WeakMap<object, ShallowRef<unknown>>()
const anything = shallowRef(0)
let touches = 0

function signalOf(x: object): ShallowRef<unknown> {
  let signal = signals.get(x)
  if (!signal) signals.set(x, (signal = shallowRef()))
  return signal
}

/** As `touch`, but `liveAnything` stays: for a change that may be a step in working something out. */
export function touchQuietly(x: object): void {
  const signal = signals.get(x)
  if (signal) triggerRef(signal)
}

/** Says that a record, or any other plain object that components follow through `live`, has changed. */
export function touch(x: object): void {
  touchQuietly(x)
  anything.value = ++touches
}

/** Raises the signals of a root store and of its records at every change. Done once for each named store. */
export function follow(store: StoreLike): void {
  store.on(['inserted', 'updated', 'removed'], (record) => record && touch(record))
  store.on('changed', () => touch(store))
}

/**
 * Answers the record or store as it is, and makes the computed value or template that asked run again when
 * it changes. Records stay plain objects: proxies would break comparison by identity, index lookups and
 * database writes. A store view follows its root.
 */
export function live<T extends object | null | undefined>(x: T): T {
  if (x) void signalOf((x as StoreLike).parent ?? x).value
  return x
}

/** `live` as a ref. A computed value won't do: it tells nobody of a change while the record stays the same object. */
export const liveRef = <T extends object | null | undefined>(get: () => T): Readonly<Ref<T>> =>
  toRef(() => live(get()))

/** Rises with every change of any record or store: for the few that cannot know what they read, such as menus. */
export const liveAnything = (): number => anything.value
