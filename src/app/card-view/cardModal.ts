import { nextTick, watch } from 'vue'
import { shownTitle } from '@/app/card/pendingTitles'
import { readLocal, writeLocal } from '@/app/common/browser/localValue'
import { closeWithPage, openNow } from '@/app/common/layers/closing'
import { isGone } from '@/app/common/layers/focus'
import { lazy } from '@/app/common/lazy'
import { openModal, type Dismissed, type OpenDialog } from '@/app/common/modal'
import { screenSize } from '@/app/common/browser/screenSize'
import type { Selector } from '@/app/common/selector'
import { _ } from '@/app/common/translation'
import { live, touch } from '@/app/live'
import { isBoardRoute } from '@/app/project/boardLinks'
import { Injectable } from '@/app/registry'
import { rootScreen, Screen } from '@/app/screen'
import type { Card, Id, Project } from '@/services/records'
import { isPassing, type LoadFailure } from '@/store'
import { cardPane } from './cardPane'
import { lineOf } from './tile/lineOf'
import type { CardViewProps } from './cardViewProps'

declare module '@/app/registry' {
  interface Services {
    cardModal: CardModal
  }
}

/**
 * What the address says while a card is open: what leads back to it (true, or nothing given), another value, or (false
 * or null) nothing about it.
 */
export type LocationHashRule = boolean | string | number | null

type ParentSelector = Selector<Card> | null

/** What the title of the page says of an open card. */
function subtitleOf(card: Card): string {
  const title = shownTitle(card)
  return card.ref == null ? title : `#${card.ref} ${title}`
}

interface Ending {
  /** Address and title stay as they are. */
  preventLocationChange?: boolean
  /** Another card follows at once. */
  leaveOpen?: boolean
  /** Why the window was dismissed. */
  reason?: unknown
}

type OpenCard = CardViewProps & { screen: Screen; onDockToggle(): void }

const CardView = lazy(() => import('./view/CardView.vue'))

/** Opens cards, one at a time, in a window or in the pane beside the board. */
export class CardModal extends Injectable(
  'boardContext',
  'cardsSelector',
  'cardStore',
  'connectivity',
  'documentTitleService',
  'projectStore',
  'router',
  'swalService',
) {
  /** The card that shows now; `live` follows it. */
  current: Card | null = null
  /** What the open card put into the address: false for nothing, null while no card is open. */
  currentLocationHash: string | number | false | null = null
  currentModalInstance: OpenDialog<unknown> | null = null
  /** Set by the page of a shared link: its cards have come with all that a guest may see. */
  isShared = false

  /** Ends what shows the open card. */
  private end: ((ending: Ending) => Promise<void>) | null = null
  /** Then the keyboard goes on from the card in its list when it closes. After a press, the board stays as it is. */
  private isByKey = false
  /** What the card lies over. */
  private below = openNow()
  /** The page from which it was opened. */
  private path = ''
  /** Counts what was asked for: a card that arrives late must not take the place of a newer one. */
  private requests = 0

  /** Whether cards open in the pane from now on; the other way round when nothing is given. */
  toggleDocked(docked = !this.isDocked()): boolean {
    writeLocal('card-modal-docked', docked)
    return docked
  }

  isDocked(): boolean {
    return readLocal('card-modal-docked', false)
  }

  /** In pixels. */
  getDockWidth(): number {
    return readLocal('card-modal-dock-width', 0) || 700
  }

  setDockWidth(width: number): void {
    writeLocal('card-modal-dock-width', width)
  }

  /**
   * Settles when the card has loaded in the pane, or when its window has closed. `parentSelector` is the selection of
   * the list that the card is from, `isReplacing` says that it takes the place of another card.
   */
  async open(
    card: Card,
    parentSelector?: ParentSelector,
    hashRule: LocationHashRule = true,
    isReplacing = false,
    loadRelated = false,
  ): Promise<void> {
    this.requests++
    if (this.current) {
      await this.close(true, true)
      return this.open(card, parentSelector, hashRule, true, loadRelated)
    }
    parentSelector?.select(card, true)
    this.below = openNow()
    this.path = this.router.currentRoute.value.path
    const screen = new Screen(rootScreen)
    const docked = cardPane.isThere && this.isDocked()
    const onDockToggle = async () => {
      await this.close(true, true)
      this.toggleDocked()
      await this.open(card, parentSelector, hashRule, true, loadRelated)
    }
    const view = {
      card,
      parentSelector,
      screen,
      // A card that the address names may be there sooner than the pane.
      get showDock() {
        return cardPane.isThere
      },
      docked,
      showClose: true,
      loadRelated: loadRelated && !this.isShared,
      isShared: this.isShared,
      onDockToggle,
    }
    // The button that docks it may have gone by now.
    this.isByKey = !!document.activeElement?.matches(docked ? 'body, :focus-visible' : ':focus-visible')
    const shown = docked ? this.showInPane(view) : this.showInWindow(view)
    this.current = card
    touch(this)
    this.showAddress(card, hashRule, isReplacing)
    screen.whenEnded(
      watch(
        () => subtitleOf(live(card)),
        () => this.showTitle(card, true),
      ),
    )
    // A card that nobody has saved yet has no number.
    if (hashRule === true && card.ref == null) {
      this.cardStore.unlocked(card, () => {
        if (this.current === card && !screen.ended) this.showAddress(card, hashRule, true)
      })
    }
    return shown
  }

  /** A board reads a number as that of one of its own cards, other pages as an id. */
  private hashOf({ id, project_id, ref }: Card): string | number {
    // Until it is saved, an address would lead to some other card.
    if (ref == null) return ''
    const { boardContext, projectStore, router } = this
    const { name, params } = router.currentRoute.value
    const hasBoard = boardContext.isActive()
    if (!hasBoard && !isBoardRoute(name)) return id
    // The card that the address names may show before its board.
    const isOfPage = hasBoard
      ? boardContext.isActiveProject(project_id)
      : projectStore.tryGet(project_id)?.slug === params.projectId
    return isOfPage ? ref : `card-${id}`
  }

  private showAddress(card: Card, hashRule: LocationHashRule, isReplacing: boolean): void {
    this.currentLocationHash = hashRule === true ? this.hashOf(card) : (hashRule ?? false)
    if (this.currentLocationHash === false) return
    this.setHash(String(this.currentLocationHash))
    this.showTitle(card, isReplacing)
  }

  private showTitle(card: Card, isReplacing: boolean): void {
    if (this.currentLocationHash === false) return
    this.documentTitleService.updateSubtitle(subtitleOf(card), isReplacing)
  }

  /** `leaveOpen` when another card follows at once. */
  async close(preventLocationChange = false, leaveOpen = false): Promise<void> {
    this.requests++
    await this.end?.({ preventLocationChange, leaveOpen })
  }

  /** Opens a card as the server has it now. */
  async load(
    cardId: Id,
    parentSelector?: ParentSelector,
    hashRule?: LocationHashRule,
    isReplacing?: boolean,
    silent = false,
  ): Promise<void> {
    await this.fetch(
      () => this.cardStore.loader().get.load(cardId),
      () => this.cardStore.tryGet(cardId),
      (card, isFetched) => this.open(card, parentSelector, hashRule, isReplacing, isFetched),
      silent ? undefined : () => _('The card does not exist'),
    )
  }

  async loadByRef(
    project: Pick<Project, 'id'>,
    ref: number | string,
    parentSelector?: ParentSelector,
    hashRule?: LocationHashRule,
    isReplacing?: boolean,
    silent = false,
  ): Promise<void> {
    const { cardStore } = this
    await this.fetch(
      () => cardStore.loader().loadByRef(project, Number(ref)),
      () =>
        cardStore
          .scopedByProject(project)
          .query({ ref: Number(ref) })
          .first(),
      (card, isFetched) => this.open(card, parentSelector, hashRule, isReplacing, isFetched),
      silent ? undefined : () => _('The card #{ref} does not exist in this workspace', { ref }),
    )
  }

  /** Lets a page open the card that its address names, and closes the open one when it names none. */
  checkLocationHash(onHash: (hash: string) => unknown, otherwise?: (hash: string) => unknown): void {
    const hash = this.getHash()
    const isOfCard = hash === String(this.currentLocationHash)
    if (hash && !isOfCard) {
      onHash.call(this, hash)
      return
    }
    if (this.current && !isOfCard) {
      // Where "Back" doesn't ask what is open, it would take the card away from under a dialog.
      closeWithPage(this.below)
      void this.close()
    }
    otherwise?.(hash)
  }

  /** On a page without a board, the card shows whose id the address holds, also as the user goes back and forward. */
  followAddress(screen: Screen): void {
    const { router } = this
    const { path } = router.currentRoute.value
    const follow = () => {
      if (router.currentRoute.value.path === path)
        this.checkLocationHash((id) => void this.load(id, null, id, false, true))
    }
    void nextTick(follow)
    screen.whenEnded(router.afterEach(follow))
  }

  private async fetch(
    load: () => Promise<Card>,
    find: () => Card | null | undefined,
    open: (card: Card, isFetched: boolean) => Promise<void>,
    explain?: () => string,
  ): Promise<void> {
    const request = ++this.requests
    const isAlone = this.connectivity.offline || this.isShared
    let isAnswered = !isAlone
    // What is mounted inside a hook of the router is injected nothing by its parents: here too, it takes a moment.
    const card = await (isAlone ? nextTick(find) : load()).catch((failure: LoadFailure) => {
      isAnswered = !isPassing(failure)
      return isAnswered ? null : find()
    })
    if (request !== this.requests) return
    if (card) await open(card, isAnswered)
    else if (isAlone) return
    else if (!isAnswered)
      void this.swalService.error(
        _('Check your connection and try again.'),
        _('This card could not be loaded'),
      )
    else if (explain) void this.swalService.error(explain(), _('Card not found'))
  }

  private showInWindow(view: OpenCard): Promise<void> {
    cardPane.shown = undefined
    const window = openModal(CardView, view, {
      windowClass: 'card-modal',
      backdrop: !screenSize.isXS(),
    })
    this.currentModalInstance = window
    const leave = (ending: Ending) => {
      if (view.screen.ended) return
      this.currentModalInstance = null
      this.leave(view, ending)
    }
    const closed = window.then(
      (isStaying) => leave({ preventLocationChange: isStaying === true }),
      ({ reason }: Dismissed) => leave({ reason }),
    )
    this.end = (ending) => {
      // Before the next page gives the window its own title.
      leave(ending)
      window.close(undefined)
      return closed
    }
    return closed
  }

  private showInPane(view: OpenCard): Promise<void> {
    return new Promise((onLoaded) => {
      const onClose = (preventLocationChange?: boolean) =>
        setTimeout(() => view.screen.ended || void this.close(preventLocationChange))
      cardPane.shown = { ...view, key: this.requests, takesFocus: this.isByKey, onClose, onLoaded }
      this.end = (ending) => {
        this.leave(view, ending)
        // The pane stays for a card that follows.
        if (!ending.leaveOpen) cardPane.shown = undefined
        return Promise.resolve()
      }
    })
  }

  private leave(
    { screen, card, parentSelector }: OpenCard,
    { preventLocationChange, leaveOpen, reason }: Ending,
  ): void {
    screen.broadcast('saveDraft')
    screen.end()
    if (!leaveOpen && !preventLocationChange && this.currentLocationHash !== false) {
      const { path } = this.router.currentRoute.value
      const hash = this.getHash()
      // Whoever went to another address meanwhile stays there.
      const isHere =
        reason !== 'page left' && path === this.path && !!hash && hash === String(this.currentLocationHash)
      // The arrow that closes it on a phone is a way back, too.
      if (isHere && (reason === 'back' || screenSize.isXS())) this.stepBack()
      else if (isHere) this.setHash('')
      this.documentTitleService.revertSubtitle()
    }
    this.current = this.end = null
    touch(this)
    if (leaveOpen) return
    this.currentLocationHash = null
    if (!this.isByKey) return
    // The window first gives the focus to what has opened it: the user may have gone on to this card from there.
    void nextTick(() => {
      if (this.current) return
      if (parentSelector) {
        parentSelector.select(card, true)
        this.cardsSelector.focus()
        return
      }
      const { activeElement, body } = document
      if (!activeElement || activeElement === body || isGone(activeElement)) lineOf(card)?.focus()
    })
  }

  private getHash(): string {
    return this.router.currentRoute.value.hash.slice(1)
  }

  /** To the page without the card. A new step there would let the next "Back" open the card again. */
  private stepBack(): void {
    const { router } = this
    const { path, query } = router.currentRoute.value
    const { back } = router.options.history.state
    if (typeof back === 'string' && router.resolve(back).path === path) router.back()
    else void router.replace({ path, query })
  }

  private setHash(hash: string): void {
    if (hash === this.getHash()) return
    const { path, query } = this.router.currentRoute.value
    void this.router.push({ path, query, hash: hash && `#${hash}` })
  }
}
