import type { PermissionAction } from '../../src/services/records.ts'
import type { Call, Params } from '../call.ts'
import { db, type StoredCard, type StoredGroup, type StoredUser } from '../db.ts'
import { demand, demandProject } from '../rights.ts'
import { projectOf, sourceOf } from './rules/tree.ts'

/** A request to read, perhaps by a visitor: public workspaces are open to everybody. */
export type Visit = Call<StoredUser | null>

/** The card that the request names, if the person may open its project and has this right on the card. */
export function cardOf(call: Visit, right?: PermissionAction, name = 'card_id'): StoredCard {
  const card = db.cards.need(call.value(name) as string)
  const project = demandProject(call.user, projectOf(card))
  if (right) demand(call.user, project, 'card', right, card.id)
  return card
}

export const groupsNamed = (call: Params): StoredGroup[] =>
  call.ids('group_id').map((id) => db.groups.need(id))

/** The card that holds what this one shows: for a mirror the card behind it, if the person may edit that too. */
export function writable(call: Visit, card: StoredCard): StoredCard {
  const source = sourceOf(card)
  if (source !== card)
    demand(call.user, demandProject(call.user, projectOf(source)), 'card', 'EDIT', source.id)
  return source
}
