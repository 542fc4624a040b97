import { shallowRef, type InjectionKey, type ShallowRef } from 'vue'
import { isValidMirror } from '@/app/card/store/links'
import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Card, Id } from '@/services/records'
import { loadMissingSubCards, loadSubCards, mustLoadSubCards } from './loadSubCards'
import { defaultToggleKey, parentShownBy, subCardChoices, type SubCardChoice } from './subCardChoices'
import type { CardTileProps } from './tileProps'
import type { TileView } from './tileView'

declare module '@/app/screen' {
  interface ScreenEvents {
    /** Opens and closes the sub-cards of all tiles below a screen. */
    showAllChildren: []
    hideAllChildren: []
    /** To all tiles with that `toggleChildrenKey`: one of them, or a row of a timeline, was opened or closed. */
    [toggled: `${string}:toggleChildren`]: [cardId: Id, isOpen: boolean]
  }
}

/** The cards whose sub-cards show around a tile. */
export const listedAbove: InjectionKey<readonly Id[]> = Symbol('listedAbove')

export type OnToggled = (parent: Pick<Card, 'id'>, isOpen: boolean) => void

/** Whether a tile shows the cards below its card, and all of them. The next tile of the card begins as this one ended. */
export class SubCards {
  readonly isLoading = shallowRef(false)
  private readonly chosen: Record<SubCardChoice, ShallowRef<boolean>>
  private canLoad = true

  constructor(
    private readonly props: CardTileProps,
    private readonly view: TileView,
    private readonly screen: Screen,
    private readonly above: readonly Id[],
    /** Hears of every change that the user makes here or below. */
    readonly toggled: OnToggled,
  ) {
    // Read once: another tile of the card may be opened or closed by itself.
    const remembered = (name: SubCardChoice) =>
      shallowRef(subCardChoices.read({ key: this.key, parent: this.parent }, name))
    this.chosen = {
      'show-children': remembered('show-children'),
      'show-complete-children-list': remembered('show-complete-children-list'),
    }
    // Not while the tile is being drawn.
    if (this.isOpen) screen.nextUpdate(() => this.loadMissing())
    screen.on('showAllChildren', () => {
      this.choose('show-children', true)
      this.loadMissing()
    })
    screen.on('hideAllChildren', () => this.choose('show-children', false))
    screen.on(`${this.key}:toggleChildren`, (cardId, isOpen) => {
      if (cardId === this.parent.id && isOpen !== this.isOpen && this.canLoad && this.canToggle) {
        void this.show(isOpen)
      }
    })
  }

  get parent(): Pick<Card, 'id'> {
    return parentShownBy(this.props.card)
  }

  get isOpen(): boolean {
    return this.chosen['show-children'].value && !this.isCircular
  }

  get isComplete(): boolean {
    return this.chosen['show-complete-children-list'].value
  }

  get canToggle(): boolean {
    return !this.props.disableChildrenToggle && !this.isCircular
  }

  /** For a click on the counter. Once the sub-cards could not be had, the click opens the card: then the answer is no. */
  toggle(): boolean {
    if (!this.canLoad || !this.canToggle) return false
    const isOpen = !this.isOpen
    void this.show(isOpen).then((done) => done && this.toggled(this.parent, isOpen))
    return true
  }

  toggleComplete(): void {
    this.choose('show-complete-children-list', !this.isComplete)
    this.toggled(this.parent, true)
  }

  private get key(): string {
    return this.props.toggleChildrenKey ?? defaultToggleKey
  }

  /** Mirrors may stand below the card that they show, or below each other's: they would list themselves without end. */
  private get isCircular(): boolean {
    const { card } = this.props
    if (this.above.includes(this.parent.id)) return true
    return (
      isValidMirror(card) &&
      this.view.isCardInActiveProject(card.link ?? card) &&
      services.cardStore.isCardDescendantOf(card, this.parent)
    )
  }

  private async show(isOpen: boolean): Promise<boolean> {
    if (this.isLoading.value) return false
    try {
      if (isOpen) await this.load()
    } catch {
      this.canLoad = false
    }
    if (!this.canLoad || this.screen.ended) return false
    this.choose('show-children', isOpen)
    return true
  }

  private async load(): Promise<void> {
    if (!mustLoadSubCards(this.props.card)) return
    this.isLoading.value = true
    try {
      await loadSubCards(this.props.card, this.view.isViewIncludeArchives())
    } finally {
      this.isLoading.value = false
    }
  }

  private loadMissing(): void {
    if (this.isOpen) loadMissingSubCards(this.props.card, this.view.isViewIncludeArchives())
  }

  private choose(name: SubCardChoice, value: boolean): void {
    this.chosen[name].value = value
    subCardChoices.write({ key: this.key, parent: this.parent }, name, value)
  }
}
