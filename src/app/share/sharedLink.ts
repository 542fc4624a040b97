/*
 * Types what a share link delivers: a card or a view that brings its workspace along. Checking
 * `object_type` also settles which of the two `object` is.
 */
import type {
  BoardPayload,
  Card,
  CardGroup,
  CardGroupType,
  CardModel,
  ProjectLogType,
  ShareLink,
  StreamItem,
  View,
} from '@/services/records'

/** A card with the records around it, which a guest cannot ask for. */
export type CardWithRecords = Card & {
  parent?: Card | null
  model?: CardModel | null
  groups?: Partial<CardGroup>[]
  log_types?: ProjectLogType[]
  stream?: StreamItem[]
  /**
   * The same shape again, so a child can carry its own model, groups and stream.
   */
  children?: CardWithRecords[]
}

export interface SharedWorkspace {
  project_id: number
  project: BoardPayload
  activities?: StreamItem[]
  group_types?: CardGroupType[]
}

export type SharedCard = CardWithRecords & SharedWorkspace
export type SharedView = View & SharedWorkspace & { analytics?: unknown }

export type SharedLink = Pick<ShareLink, 'forms'> &
  ({ object_type: 'card'; object: SharedCard } | { object_type: 'view'; object: SharedView })
