/*
 * Gives the shared `services` object a second type that knows these menu factories; the cast
 * changes nothing at run time, so the compiler cannot tell whether a factory is really registered.
 */
import type { MenuSpec } from '@/app/common/menu'
import { services } from '@/app/registry'
import type { Card, Id } from '@/services/records'

/** Menus of modules that build on this one. */
interface Neighbours {
  cardActionsMenuFactory: { get(card: Card, options: object): MenuSpec }
  statesMenuFactory: { get(card: Card, options: { withGroupStates: boolean; filters: Id }): MenuSpec }
}

export const neighbours = services as unknown as Neighbours
