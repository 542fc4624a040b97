import type { FieldValue } from '../../../src/services/records.ts'
import { db, now, type StoredCard, type StoredGroup } from '../../db.ts'
import { userRef } from '../../user/users.ts'
import { settleIn } from './changes.ts'
import { groupOn, ownGroups, typeIn } from './counterparts.ts'
import { insertCard } from './create.ts'
import type { Author } from './journal.ts'
import { enter, join } from './membership.ts'
import { childrenOf, isLive } from './tree.ts'

/** Nobody has voted for a copy yet. */
export const copiedValues = ({ attributes }: StoredCard): FieldValue[] =>
  structuredClone(attributes.filter(({ type }) => type !== 'likes'))

/** Fields that only this card has are others on its copy: deleting one there must leave the original its value. */
function copiedFields(card: StoredCard): Pick<StoredCard, 'attributes' | 'self_attributes'> {
  const attributes = copiedValues(card)
  const self_attributes = card.self_attributes?.map((field) => {
    const { id } = db.fieldIds.insert({})
    for (const value of attributes) if (value.id === field.id) value.id = id
    return { ...structuredClone(field), id }
  })
  return { attributes, self_attributes }
}

/**
 * Copies a card with all below it, into the given groups or those in which it is. Comments and archived cards stay
 * behind.
 */
export function copyCard(
  card: StoredCard,
  board: StoredCard,
  groups: StoredGroup[] | null,
  author: Author,
): StoredCard {
  const copied = insertCard(author.user, {
    ...card,
    project_id: board.project_id,
    parent_id: board.id,
    ...copiedFields(card),
    groups: [],
    is_template: false,
    nb_comments: 0,
    from_request: null,
    share_token: null,
    created_by: userRef(author.user),
    created_at: now(),
  })
  if (copied.project_id !== card.project_id) settleIn(copied, board.project_id)
  if (groups) for (const group of groups) enter(copied, group, { author })
  else {
    for (const { id } of card.groups) {
      const group = groupOn(board, db.groups.need(id))
      if (group) join(copied, group, null, author)
    }
  }
  copyBelow(card, copied, author)
  return copied
}

function copyBelow(board: StoredCard, copied: StoredCard, author: Author): void {
  for (const group of ownGroups([board]).filter(({ is_archived }) => !is_archived)) {
    const type = typeIn(db.groupTypes, copied.project_id, group.type_id)
    if (type) db.groups.insert({ ...group, type_id: type.id, parent_id: copied.id })
  }
  // What is below the template of a recurring card is hidden as it is.
  const comesAlong = (child: StoredCard) => (board.is_template ? !child.is_archived : isLive(child))
  for (const child of childrenOf(board).filter(comesAlong)) copyCard(child, copied, null, author)
}
