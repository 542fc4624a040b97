import { shallowRef } from 'vue'
import { isValidMirror } from '@/app/card/store/links'
import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Card, Id } from '@/services/records'
import type { CardTileProps } from './tileProps'
import type { TileView } from './tileView'

declare module '@/app/screen' {
  interface ScreenEvents {
    /** Opens and closes the sub-cards of all tiles below a screen. */
    showAllChildren: []
    hideAllChildren: []
    /** To all tiles with that `toggleChildrenKey`: one of them, or a row of a timeline, was opened or closed. */
    [toggleEvent: `${string}:toggleChildren`]: [cardId: Id, isOpen: boolean]
  }
}

/** The card whose sub-cards a tile lists: for a mirror, the one that it shows. */
const parentOf = (card: Card): Pick<Card, 'id'> => (isValidMirror(card) && card.link) || card

/** Whether a tile shows its card's sub-cards, and how many. Both stay as they are for the next tile of the card. */
export function useSubCards(
  props: CardTileProps,
  view: TileView,
  screen: Screen,
  toggled: (parent: Pick<Card, 'id'>, isOpen: boolean) => void,
) {
  const { cardStore } = services
  const key = props.toggleChildrenKey ?? 'card-tile'
  const isLoading = shallowRef(false)
  let canLoad = true

  /** A choice that is kept on this device; without one the answer is no. */
  function useChoice(name: string) {
    const chosen = shallowRef<boolean>()
    const storageKey = () => `${key}.${parentOf(props.card).id}.${name}`
    const stored = () => localStorage.getItem(storageKey()) === 'true'
    return {
      get: () => chosen.value ?? stored(),
      set(value: boolean) {
        chosen.value = value
        if (value !== stored()) localStorage.setItem(storageKey(), String(value))
      },
    }
  }
  const isOpen = useChoice('show-children')
  const isComplete = useChoice('show-complete-children-list')

  /** A mirror below the card that it shows would list itself, again and again. */
  function isCircular(): boolean {
    const { card } = props
    return (
      isValidMirror(card) &&
      !!card.link &&
      view.isCardInActiveProject(card.link as Card) &&
      cardStore.isCardDescendantOf(card, card.link)
    )
  }
  const canToggle = () => !props.disableChildrenToggle && !isCircular()

  async function load(): Promise<void> {
    const { card, handleChildrenLoad } = props
    const isElsewhere = isValidMirror(card) && !view.isCardInActiveProject(card.link as Card)
    if (!handleChildrenLoad && !isElsewhere) return
    const parent = parentOf(card) as Card
    const loader = cardStore.loader()
    isLoading.value = true
    try {
      await Promise.all([
        loader.loadChildrenOf(parent),
        view.isViewIncludeArchives() && loader.loadArchivedChildrenOf(parent),
      ])
    } catch (error) {
      canLoad = false
      throw error
    } finally {
      isLoading.value = false
    }
  }

  async function show(wanted: boolean): Promise<boolean> {
    if (isLoading.value) return false
    try {
      if (wanted) await load()
    } catch {
      return false
    }
    if (screen.ended) return false
    isOpen.set(wanted)
    return true
  }

  screen.on('showAllChildren', () => isOpen.set(!isCircular()))
  screen.on('hideAllChildren', () => isOpen.set(false))
  screen.on(`${key}:toggleChildren`, (cardId, wanted) => {
    if (cardId !== parentOf(props.card).id || wanted === isOpen.get()) return
    if (canLoad && canToggle()) void show(wanted)
  })

  return {
    parent: () => parentOf(props.card),
    isOpen: isOpen.get,
    isComplete: isComplete.get,
    isLoading,
    canToggle,

    /** For a click on the counter. Once the sub-cards could not be had, the click opens the card. */
    async toggle(event: Event): Promise<void> {
      if (!canLoad) return
      event.stopPropagation()
      const wanted = !isOpen.get()
      if (await show(wanted)) toggled(parentOf(props.card), wanted)
    },

    toggleComplete(): void {
      isComplete.set(!isComplete.get())
      toggled(parentOf(props.card), true)
    },
  }
}
