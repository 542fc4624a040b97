/*
 * Turns stored cards and groups into the records that a given reader receives. A card's answer
 * mixes three origins: its own record, the source that a mirror shows, and the linked card whose
 * children are counted. Rights decide about some parts, such as the cover image and the request
 * behind the card. Nothing here writes to the store.
 */
import type {
  Card,
  CardGroup,
  CardGroupMembership,
  CardPathEntry,
  LinkedCard,
} from '../../src/services/records.ts'
import { db, type StoredCard, type StoredGroup, type StoredUser } from '../db.ts'
import { isInsider } from '../rights.ts'
import { toMoment } from '../vql/values.ts'
import { canRead, valuesFor } from './rules/queries.ts'
import { aliasOf } from './rules/states.ts'
import { ancestorsOf, isBroken, projectOf, sourceOf } from './rules/tree.ts'

const pathEntry = ({ id, title, ref }: StoredCard): CardPathEntry => ({ id: String(id), title, ref })

/** A card as its reader sees it. */
export function cardAnswer(card: StoredCard, reader: StoredUser | null): Card {
  // The rest pattern makes a new object, so the deletions below leave the stored card alone. The
  // copy is shallow, though: lists inside it are still those of the store and must not be changed
  // in place.
  const { self_attributes, created_by: _, from_request, ...record } = card
  delete record.sender_email
  delete record.sender_field_id
  delete record.former_model_id
  delete record.former_groups
  const source = sourceOf(card)
  const ancestors = ancestorsOf(card)
  const mayRead = canRead(reader, card)
  // Every link counts the cards below the one that it stands for, also with fields of its own.
  const counted = db.cards.get(card.link_id) ?? card
  // The stored record is spread first, so that the computed values after it win wherever both have
  // the same name.
  return {
    ...record,
    nb_children: counted.nb_children,
    nb_finished_children: counted.nb_finished_children,
    nb_completed_pct: counted.nb_completed_pct,
    board_created: counted.board_created,
    path: ancestors.map(pathEntry),
    groups: card.groups.flatMap(membershipAnswer),
    attributes: valuesFor(reader)(card),
    model_id: source.model_id,
    nb_comments: source.nb_comments,
    image_cover_url: mayRead ? source.image_cover_url : null,
    state_alias_id: aliasOf(card),
    has_self_attributes: !!self_attributes?.length,
    // Its token opens the page of whoever sent it.
    from_request: from_request && isInsider(reader, projectOf(card)) ? from_request : null,
    is_parent_archived: ancestors.some(({ is_archived }) => is_archived),
    is_pinned: db.pins.first((pin) => pin.card_id === card.id && pin.user_id === reader?.id) !== undefined,
    broken_link: isBroken(card),
    link: linkAnswer(db.cards.get(card.link_id)),
  }
}

/**
 * Gives a list so that flatMap can drop a membership whose group is gone.
 */
function membershipAnswer({ id, position }: CardGroupMembership): CardGroupMembership[] {
  const group = db.groups.get(id)
  if (!group) return []
  const { type_id, scope, title, parent_id, owner } = group
  return [{ id, type_id, position, scope, title, ...(scope === 'org' ? { owner } : { parent_id }) }]
}

/**
 * Null stands both for a card that links to nothing and for one whose linked card was deleted;
 * `broken_link` in the card's answer tells of the latter.
 */
function linkAnswer(card: StoredCard | undefined): LinkedCard | null {
  if (!card) return null
  const { id, ref, title, project_id, model_id, state, finished, is_archived, board_created } = card
  const project_slug = db.projects.get(project_id)?.slug
  return { id, ref, title, project_id, project_slug, model_id, state, finished, is_archived, board_created }
}

/** A group is active while its dates last. */
export function groupAnswer(group: StoredGroup): CardGroup {
  // Both ends count: a group from 2026-03-01 to 2026-03-31 is active on either day. One without a
  // start is never active, while one without an end stays active from its start until it is
  // archived.
  const today = toMoment(new Date()).day
  const [start, end] = [group.start_date, group.end_date] as (string | null)[]
  return {
    ...group,
    is_active: !group.is_archived && start !== null && start <= today && (end === null || end >= today),
    has_actions: db.groupActions.first(({ group_id }) => group_id === group.id) !== undefined,
  }
}
