import { promiseTimeout, useEventListener } from '@vueuse/core'
import { shallowReactive } from 'vue'
import { appEvents } from '@/app/common/appEvents'
import { keepTrying, tryLater } from '@/app/common/records/tryLater'
import { endBatches } from '@/app/main/push/projectEvents'
import { useServices } from '@/app/registry'
import { Screen, useScreen } from '@/app/screen'
import type { Project } from '@/services/records'
import { isPassing, nextTask, type LoadFailure } from '@/store'
import { makeBoardScope, type BoardScope } from '../boardScope'
import { bePresent } from './bePresent'
import { followCardInAddress } from './cardInAddress'
import { openBoard, type BoardKey } from './openBoard'
import { roomFor, type ProjectRoom } from './projectRoom'
import { renewProject } from './renewProject'

const statusPatience = 5000
const roomPatience = 3000
const firstRoomPatience = 300

declare module '@/app/common/appEvents' {
  interface AppEvents {
    /**
     * The board is about to be read anew, which takes away what others have removed. It waits for these steps. Its
     * groups come with the second look.
     */
    boardCatchesUp: [steps: Promise<unknown>[]]
  }
}

interface OpenBoard {
  project?: Project
  /** The state of the board, as soon as it is open. */
  scope?: BoardScope
  /** Why there is no board. */
  refusal?: string
  /** The board or its cards could not be loaded, and another try may succeed. */
  failed: boolean
  retry: () => void
}

/** Opens a board, loads its cards and keeps them up to date until the page ends. */
export function useOpenBoard(boardKey: BoardKey): OpenBoard {
  const {
    appContext,
    boardContext,
    cardStoreLoader,
    connectivity,
    convertContextScopeModal,
    currentUser,
    projectImportErrorsModal,
    projectOfflineAvailability,
    projectStore,
    pushService,
    router,
    storePushUpdater,
  } = useServices()
  const screen = useScreen()
  const state: OpenBoard = shallowReactive({ failed: false, retry: () => void router.reload() })

  const isVisitor = !currentUser.isAuthenticated()
  screen.whenEnded(
    appEvents.on('sessionRenewed', () => void ((isVisitor || state.refusal) && router.reload())),
  )
  // A visitor has no push connection that could tell when the server is back.
  if (isVisitor) {
    connectivity.disabled = true
    screen.whenEnded(() => (connectivity.disabled = false))
  }

  /** What happened meanwhile was told to nobody here. */
  let hasMissed = pushService.isBroken
  screen.whenEnded(pushService.onResumed(() => (hasMissed = true)))

  let startFollowing!: () => void
  /** What others do while the board opens is news to the answer that is on its way, and follows it. */
  const isOpen = new Promise<void>((resolve) => (startFollowing = resolve))
  const known = isVisitor ? null : projectStore.query({ slug: boardKey.key }).first()
  const knownScreen = new Screen(screen)
  const knownRoom = known ? listen(known, knownScreen) : undefined

  async function open() {
    // The page itself takes the place of another in this task.
    await nextTask()
    if (screen.ended) return
    // The cards of the board before serve this one alone, and only if it opens.
    const previous = boardContext.getPreviousProject()
    boardContext.clearPreviousProject()
    const opened = await openBoard(screen, boardKey, knownRoom)
    if (!opened || screen.ended) return
    if (opened.refusal !== undefined) {
      state.refusal = opened.refusal
      state.failed = !!opened.isPassing
      screen.whenEnded(tryLater(state.retry, !opened.isPassing))
      // Somebody may let the user in.
      for (const event of ['join_project', 'join_team', 'join_org'])
        screen.whenEnded(pushService.on(event, state.retry))
      return
    }
    const { project } = opened
    state.project = project
    // A link leads to another workspace.
    const isKnown = project === known
    if (!isKnown) knownScreen.end()
    const isHeard = isVisitor || (isKnown && opened.isHeard)
    const room = isKnown ? knownRoom : currentUser.isAuthenticated() ? listen(project, screen) : undefined
    if (room) bePresent(screen, room, opened.board)
    followCardInAddress(screen, project)
    // Storing the workspace, setting up its board and drawing it are each long enough for one task.
    await nextTask()
    if (screen.ended) return
    const scope = makeBoardScope({ screen, ...opened })
    boardContext.bind(scope)
    startFollowing()
    // Tabs share what lies on the device: it is to be what the tab in front shows.
    screen.whenEnded(useEventListener('focus', () => boardContext.saveActiveDraft()))
    if (currentUser.isAuthenticated() && !project.status && !project.is_template && !project.is_archived) {
      appContext.addToRecentlyOpenedBoards(scope.board)
    }
    await nextTask()
    if (screen.ended) return
    state.scope = scope
    if (project.status) return lookAgain(project)
    convertContextScopeModal.offer(project, screen)
    if (project.import_errors?.length) void projectImportErrorsModal.open(project)
    state.retry = () => void loadCards(scope)
    const catchUp = () => void refresh(scope, room)
    connectivity.watch(screen, catchUp, undefined, false)
    screen.whenEnded(pushService.onResumed(catchUp))
    if (room) screen.whenEnded(appEvents.on('sessionRenewed', catchUp))
    if (previous === project && isHeard && !hasMissed) scope.loaded = scope.complete = true
    else if (connectivity.offline) scope.loaded = true
    else await loadFirst(scope, room)
    if (connectivity.offline || (isHeard && !opened.isOvertaken)) return
    await room?.enter()
    const { ref, parent_id } = opened.board
    void keepTrying(() => renewProject(project, screen, { ref: parent_id === null ? undefined : ref }))
  }

  /** What others do between the cards' answer and the joining is told to nobody: a late room means a second load. */
  async function loadFirst(scope: BoardScope, room?: ProjectRoom) {
    let isInRoom = !room
    const entered = new Promise<void>((resolve) => {
      room?.whenEntered(() => {
        isInRoom = true
        resolve()
      })
    })
    if (room) await Promise.race([entered, promiseTimeout(firstRoomPatience)])
    await nextTask()
    if (screen.ended) return
    const isLate = !isInRoom || hasMissed
    await loadCards(scope)
    if (!isLate) return
    await entered
    if (!screen.ended) await refresh(scope, room)
  }

  function listen(project: Project, visit: Screen): ProjectRoom {
    const room = roomFor(project.push_id, visit)
    const on: ProjectRoom['on'] = (event, listener) =>
      room.on<never>(event, (data) => void isOpen.then(() => visit.ended || listener(data)))
    storePushUpdater.listen(
      { on },
      {
        project,
        isOpen: () => !visit.ended,
        nextUpdate: (update) => visit.nextUpdate(update),
        whenEnded: (step) => visit.whenEnded(step),
      },
    )
    void room.enter()
    return room
  }

  /** The server is still making the workspace. */
  function lookAgain(project: Project) {
    const timer = setTimeout(() => {
      if (project.status && project.status !== 'error') void router.reload()
    }, statusPatience)
    screen.whenEnded(() => clearTimeout(timer))
  }

  let stopTrying = () => {}
  screen.whenEnded(() => stopTrying())
  let loads = 0

  /** The board's own cards come first. */
  async function loadCards(scope: BoardScope) {
    const { project, board } = scope
    scope.showLoadingIndicator = true
    state.failed = false
    stopTrying()
    const isWhole = scope.complete || boardContext.areAllDescendantsIncluded()
    // The next board is not to count on these before they are here.
    scope.complete = false
    const load = ++loads
    const isWanted = () => !screen.ended
    try {
      if (isWhole) {
        await cardStoreLoader.loadAllCardsOf(project, isWanted)
      } else {
        await cardStoreLoader.loadChildrenOf(board, isWanted)
        scope.loaded = true
        await cardStoreLoader.loadAllCardsOf(project, isWanted, board)
      }
      // A later load may know of more, and have failed.
      if (load === loads) scope.complete = true
      projectOfflineAvailability.setAvailability(project, true)
    } catch (failure) {
      state.failed = true
      if (!screen.ended)
        stopTrying = tryLater(() => void loadCards(scope), !isPassing(failure as LoadFailure))
    }
    // After a failure there may still be what was saved here.
    scope.loaded = true
    scope.showLoadingIndicator = false
  }

  /** What others did while nobody here was told. */
  async function refresh(scope: BoardScope, room?: ProjectRoom) {
    // The room first, if it can be had: what happens between the answers and the joining would be told to nobody.
    const steps: Promise<unknown>[] = [Promise.resolve(room?.enter())]
    appEvents.emit('boardCatchesUp', steps)
    await Promise.race([Promise.all(steps), promiseTimeout(roomPatience)])
    if (screen.ended) return
    const { project, board } = scope
    void keepTrying(() => renewProject(project, screen))
    void cardStoreLoader.get.load(board.id)
    scope.archivedLoaded = false
    await loadCards(scope)
    if (scope.includeArchived) boardContext.loadArchived()
    endBatches()
    boardContext.refreshFilter()
  }

  void open()
  return state
}
