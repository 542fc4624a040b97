import { shallowReactive } from 'vue'
import type { ViewModeDescriptor } from '@/app/project-views/projectViewModes'
import type { Screen } from '@/app/screen'
import type { Card, Id, Project, View } from '@/services/records'
import type { RemoteStoreSearch } from '@/store'
import type { BoardGroupBy } from './BoardGroupBy'
import { mirrored, type Mirrored } from './ObservablePlainObject'

/**
 * Options of the view modes, by name. The file that reads one may add its line, with its type. One that names a field or
 * another record also has a line in `renamedView`, if by its name, or in the server's `viewWith`, if by its id.
 */
export interface ViewModeOptions {
  [name: string]: unknown
}

export interface BoardNotice {
  content: string
  withCloseButton?: boolean
  close(): void
}

/** What this device remembers of a workspace's views. */
export interface LocalViewMemory {
  /** The view that was active last. */
  v?: Id
  /** The last filter. */
  q?: string
}

/** The state of one open board. Templates that read it are drawn again when it changes. */
export interface BoardScope {
  // Given by the page that shows the board
  readonly screen: Screen
  readonly project: Project
  /** The card whose children the board shows. */
  readonly board: Card
  /** Changes of the view become drafts. */
  editable: boolean
  editableOnline: boolean
  /** The board's own cards are in. */
  loaded: boolean
  /** All cards of the workspace are in. */
  complete: boolean
  /** The page of a view that was shared by link. */
  shareMode: boolean
  shareModeData?: View & { is_filtered?: boolean }
  /** Remembers the active view on this device. */
  withLocalStorage: boolean
  /** Keeps in step with the view that the address names. */
  listenLocationChange: boolean
  /** Opens a panel beside the board, or closes the one that shows. */
  toggleSidebar?: (panel?: string, force?: boolean) => void

  // Kept by `boardContext`
  activeView: View | null
  /** What the view said when the board took it on. */
  shownSettings?: Partial<View>
  viewMode: ViewModeDescriptor | null
  viewModeOptions: Mirrored<ViewModeOptions>
  /** Columns, then swimlanes; null until a mode groups. */
  groupBy: [BoardGroupBy, BoardGroupBy] | null
  search: RemoteStoreSearch<Card> | null
  isSearching: boolean
  /** Why the server refused the filter. */
  searchError: string | null
  /** The server could not be asked what the filter finds. */
  searchFailed: boolean
  includeArchived: boolean
  includeAllDescendants: boolean
  archivedLoaded: boolean
  showLoadingIndicator: boolean
  /** The screen is too small for some of the active view, which keeps that all the same. */
  isReduced: boolean
  localData: Mirrored<LocalViewMemory>
  /** Messages at the top of the board. */
  notices: BoardNotice[]
  /** While it is set, changes make no draft. */
  activatingView: boolean
}

type Given = 'screen' | 'project' | 'board'

export const makeBoardScope = (given: Pick<BoardScope, Given> & Partial<BoardScope>): BoardScope =>
  shallowReactive({
    editable: false,
    editableOnline: false,
    loaded: false,
    complete: false,
    shareMode: false,
    withLocalStorage: true,
    listenLocationChange: true,
    activeView: null,
    viewMode: null,
    viewModeOptions: mirrored<ViewModeOptions>({}),
    groupBy: null,
    search: null,
    isSearching: false,
    searchError: null,
    searchFailed: false,
    includeArchived: false,
    includeAllDescendants: false,
    archivedLoaded: false,
    showLoadingIndicator: false,
    isReduced: false,
    localData: mirrored({}),
    notices: [],
    activatingView: false,
    ...given,
  })

/** The id of the active view. One that is being changed is still the same. */
export const shownView = ({ activeView }: BoardScope): Id | undefined =>
  activeView?.from_view_id ?? activeView?.id
