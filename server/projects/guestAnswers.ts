import type { Attribute, BoardPayload, Card } from '../../src/services/records.ts'
import { cardAnswer } from '../cards/answers.ts'
import { streamFor } from '../cards/rules/journal.ts'
import { ancestorsOf, sourceOf } from '../cards/rules/tree.ts'
import { db, type StoredCard, type StoredProject } from '../db.ts'
import { boardPayload } from './answers.ts'

/** Without the address that the server asks for its values, which may hold a key. */
export const guestField = (field: Attribute): Attribute =>
  field.options?.url ? { ...field, options: { ...field.options, url: undefined } } : field

export const withGuestFields = <Holder extends { attributes?: Attribute[] }>(holder: Holder): Holder => ({
  ...holder,
  attributes: holder.attributes?.map(guestField),
})

/** Without the token that opens another page. */
const guestCard = (card: StoredCard): Card => ({ ...cardAnswer(card, null), share_token: null })

/** Of a card that isn't shared itself, but is named by something that is. */
export const namedCard = (card: StoredCard): Card => ({
  ...guestCard(card),
  attributes: [],
  groups: [],
  model_id: null,
  is_link: false,
  link_id: null,
  link: null,
  image_cover_url: null,
})

/** With the records that its open view needs. */
export function wholeCard(card: StoredCard) {
  const parent = db.cards.get(card.parent_id)
  const model = db.models.get(sourceOf(card).model_id)
  // Activities name other cards and what fields held before.
  const stream = db.stream
    .where((item) => item.card_id === card.id && item.stream_type !== 'activity')
    .map(streamFor(null))
  const logged = new Set(stream.map((item) => item.stream_type === 'log' && item.type_id))
  return {
    ...guestCard(card),
    parent: parent ? namedCard(parent) : null,
    model: model ? withGuestFields(model) : null,
    log_types: db.logTypes.where(({ id }) => logged.has(id)).map(withGuestFields),
    stream,
  }
}

/** What it takes to draw `cards` on this board: no people, views or forms, and no groups of other boards. */
export function guestProject(project: StoredProject, board: StoredCard, cards: StoredCard[]): BoardPayload {
  const payload = boardPayload(project, board.ref, null)
  const { id, type, name, color, attributes } = payload.owner
  const boards = new Set<unknown>([board, ...ancestorsOf(board)].map((card) => card.id))
  for (const { parent_id } of cards) boards.add(parent_id)
  const groups = payload.board_groups?.filter(
    ({ parent_id }) => parent_id === undefined || boards.has(parent_id),
  )
  const groupIds = new Set<unknown>(groups?.map((group) => group.id))
  return {
    ...withGuestFields(payload),
    owner: withGuestFields({ id, type, name, color, attributes }),
    models: payload.models?.map(withGuestFields),
    push_id: '',
    user_permissions: [],
    can_edit: false,
    top_level_card: namedCard(db.cards.need(project.top_level_card_id)),
    board: namedCard(board),
    board_groups: groups,
    board_states: payload.board_states?.filter((state) => groupIds.has(state.id)),
    log_types: [],
    members: undefined,
    views: undefined,
    request_forms: undefined,
    card_subscriptions: undefined,
    group_subscriptions: undefined,
  }
}

/** For a view that draws no cards. */
export const withoutDefinitions = (project: BoardPayload): BoardPayload => ({
  ...project,
  attributes: [],
  models: undefined,
  group_types: undefined,
  board_groups: undefined,
  board_states: undefined,
})
