import { services } from '@/app/registry'
import type { Card, Id } from '@/services/records'

/** Hears one event of the room, with the data that came with it. An event that lacks its data is ignored. */
export type PushHandlers = Record<string, (data: unknown) => void>

const isId = (data: unknown): data is Id => typeof data === 'number' || (typeof data === 'string' && !!data)

/** Hears an event whose data are an id. */
export const ofId =
  <Key extends Id>(handle: (id: Key) => void) =>
  (data: unknown): void => {
    if (isId(data)) handle(data as Key)
  }

/** The id with which a list of data begins. */
export const firstId = (data: unknown): Id | undefined =>
  Array.isArray(data) && isId(data[0]) ? data[0] : undefined

/** Hears an event whose data are a list that begins with an id or a name. */
export const ofList =
  <Data extends unknown[]>(handle: (...data: Data) => void) =>
  (data: unknown): void => {
    if (firstId(data) !== undefined) handle(...(data as Data))
  }

/** Hears an event whose data begin with the id of a card, if that card is here. */
export const ofCard = <Rest extends unknown[]>(handle: (card: Card, ...rest: Rest) => void) =>
  ofList((id: Id, ...rest: Rest) => {
    const card = services.cardStore.tryGet(id)
    if (card) handle(card, ...rest)
  })

/** The same, for data that go on with the id of a group. */
export const ofGroup = <Rest extends unknown[]>(handle: (card: Card, id: Id, ...rest: Rest) => void) =>
  ofCard((card, id: unknown, ...rest: Rest) => {
    if (isId(id)) handle(card, id, ...rest)
  })

/** Removes a record now, and once more after the answers that are on their way and may bring it back. */
export function removeForGood(loader: { afterAnswers(step: () => void): void }, remove: () => void): void {
  remove()
  loader.afterAnswers(remove)
}
