import type { Card, Id } from '@/services/records'

const ofEveryLink = [
  'title',
  'full_title',
  'nb_children',
  'nb_finished_children',
  'nb_completed_pct',
  'board_created',
] as const

const ofMirrors = ['model_id', 'attributes', 'nb_comments', 'state', 'finished', 'image_cover_url'] as const

/** A link without fields of its own: it shows those of the card that it stands for. */
export const isMirror = (card: Card): boolean => card.is_link && !card.link_has_own_attributes

export const isValidMirror = (card: Card): boolean => isMirror(card) && !card.broken_link

/** Of the card that a link stands for. */
export const targetIdOf = ({ link, link_id }: Card): Id | null | undefined => link?.id ?? link_id

export const isLinkTo = (link: Card, card: Card): boolean => targetIdOf(link) === card.id

/** What a link takes over from its card. */
export function shownBy(link: Card, card: Card): Partial<Card> {
  const fields = isMirror(link) ? [...ofEveryLink, ...ofMirrors] : ofEveryLink
  return Object.fromEntries(fields.filter((field) => field in card).map((field) => [field, card[field]]))
}
