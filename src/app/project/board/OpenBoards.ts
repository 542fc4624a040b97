import { nextTick, shallowReactive } from 'vue'
import { Injectable, type Services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Card, Project } from '@/services/records'
import { session, type Off } from '@/store'
import { isBoardRoute } from '../boardLinks'
import type { BoardNotice, BoardScope } from './boardScope'

type Watcher = (project: Project, board: Card) => void

/** Which boards are open. While one page takes the place of another there may be two; the last one counts. */
export class OpenBoards extends Injectable('cardModelStore') {
  private readonly stack = shallowReactive<BoardScope[]>([])
  private readonly watchers = new Set<Watcher>()
  private previousProject: Project | null = null
  private forgetsNext = false
  private closedLast?: BoardScope

  isActive(): boolean {
    return this.stack.length > 0
  }

  /** The state of the open board. Whoever comes too late gets that of the closed one, which no screen shows. */
  top(): BoardScope {
    return this.stack.at(-1) ?? this.closedLast!
  }

  /** `fn`, doing nothing once the board that is open now has closed: for answers and timers. */
  guard<Args extends unknown[]>(fn: (...args: Args) => void): (...args: Args) => void {
    const scope = this.stack.at(-1)
    return (...args) => {
      if (scope && scope === this.stack.at(-1)) fn(...args)
    }
  }

  isShareMode(): boolean {
    return this.isActive() && this.top().shareMode
  }

  getBoard(): Card {
    return this.top().board
  }

  getProject(): Project {
    return this.top().project
  }

  isActiveProject(projectId: unknown): boolean {
    return this.isActive() && this.getProject().id === projectId
  }

  /** Shows a message at the top of the board until it is closed. */
  createBoardNotice({
    content,
    withCloseButton,
  }: Partial<Omit<BoardNotice, 'close'>>): BoardNotice | undefined {
    if (!content) return undefined
    const scope = this.top()
    const notice: BoardNotice = {
      content,
      withCloseButton,
      close: () => (scope.notices = scope.notices.filter((other) => other !== notice)),
    }
    scope.notices = [...scope.notices, notice]
    return notice
  }

  /** The card types of the workspace. */
  getModelStore(): Services['cardModelStore'] {
    return this.cardModelStore.scopedByEnabled(this.getProject())
  }

  /** Hears of the open board, and of each that is opened, until the screen ends. */
  watchForScreen(screen: Screen, callback: Watcher): Off {
    const watcher: Watcher = (...args) => callback(...args)
    this.watchers.add(watcher)
    const off = () => void this.watchers.delete(watcher)
    const forget = screen.whenEnded(off)
    if (this.isActive()) callback(this.getProject(), this.getBoard())
    return () => {
      forget()
      off()
    }
  }

  /**
   * The workspace whose board closed last, if all its cards had been loaded: its next board need not load them. It is
   * forgotten as soon as another screen shows.
   */
  getPreviousProject(): Project | null {
    return this.previousProject
  }

  clearPreviousProject(): void {
    this.previousProject = null
  }

  /** For a board that is about to be opened anew: its cards are to be loaded again. */
  preventSavingPreviousProject(): void {
    this.forgetsNext = true
  }

  /** It must not outlast the session. */
  forgetClosedBoard(): void {
    this.closedLast = undefined
  }

  // Steps of `bind`

  push(scope: BoardScope): void {
    this.stack.push(scope)
    scope.screen.whenEnded(() => {
      for (const position of scope.groupBy ?? []) position.removeWatchers()
      this.stack.splice(this.stack.indexOf(scope), 1)
      this.closedLast = scope
      this.previousProject = scope.complete && !this.forgetsNext ? scope.project : null
      this.forgetsNext = false
    })
  }

  tellWatchers({ project, board }: BoardScope): void {
    for (const watcher of [...this.watchers]) watcher(project, board)
  }
}

/** Cards that were loaded for one board serve the next one only when nothing else was shown in between. */
export function forgetLeftBoards({ boardContext, router }: Services): void {
  session.onEnd(() => boardContext.forgetClosedBoard())
  router.afterEach(async ({ name }, _from, failure) => {
    if (failure || isBoardRoute(name)) return
    // The page that is being left ends only when the new one is drawn.
    await nextTick()
    boardContext.clearPreviousProject()
  })
}
