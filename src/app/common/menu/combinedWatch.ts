import { watch } from 'vue'
import { live, liveAnything } from '@/app/live'
import type { MenuWatch } from './types'

/** Fires when the getter gives another value. It may read plain records, stores and refs alike. */
export const valueWatch =
  (getter: () => unknown): MenuWatch =>
  (changed) =>
    watch(
      () => (liveAnything(), getter()),
      () => changed(),
    )

const objectWatch =
  (source: object): MenuWatch =>
  (changed) =>
    watch(
      () => [live(source)],
      () => changed(),
    )

/**
 * One watch of several sources: stores, records, anything else that `live` follows, and other watches.
 *
 *     watch: combinedWatch(card, cardGroupStore, valueWatch(() => boardContext.view?.id))
 */
export const combinedWatch =
  (...sources: (MenuWatch | object | null | undefined)[]): MenuWatch =>
  (changed, owner) => {
    const stops = sources.map(
      (source) =>
        source &&
        (typeof source === 'function' ? (source as MenuWatch) : objectWatch(source))(changed, owner),
    )
    return () => stops.forEach((stop) => stop?.())
  }
