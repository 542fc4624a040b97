import type { Card, Id, Project } from '@/services/records'

/** Stands in the place of a card for a workspace that is yet to be made. */
export interface NewWorkspace {
  id: 'new'
  /** The workspace among whose neighbours browsing starts. */
  project_id?: number
}

export type Pickable = Card | NewWorkspace

export const isCard = (picked: Pickable | null | undefined): picked is Card => !!picked && picked.id !== 'new'

/** Whose workspaces are listed. */
export interface Owner {
  id: number | 'shared'
  type: 'user' | 'org' | 'shared'
  name?: string
  permission?: number | null
}

export interface Place {
  org: Owner
  team?: { id: number; name: string } | null
}

export interface BrowserChoice extends Place {
  project: Project | null
  card: Pickable | null
}

export interface TreeOptions {
  /** Chosen from the start, if it is the main card of a listed workspace, or the new workspace. */
  defaultSelectedCard?: Pickable | null
  /** Also lists cards that have none below them. */
  withLeaves?: boolean
  withLinks?: boolean
  /** Offers a new workspace. */
  withSaveOption?: boolean
  defaultIcon?: string
}

/** A board and groups on it, as options store them. */
export interface StoredTarget {
  card_id?: Id
  groups?: Id[]
}
