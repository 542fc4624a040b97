import { Selector } from '@/app/common/selector'
import { Injectable } from '@/app/registry'
import { rootScreen, Screen } from '@/app/screen'
import type { Card } from '@/services/records'
import { cardHotkeys } from './cardHotkeys'

declare module '@/app/registry' {
  interface Services {
    cardsSelector: CardsSelector
  }
}

interface Selection {
  selector: Selector<Card>
  screen: Screen
}

/** Dialogs take all keys, but for the window of a card, whose keys these are. */
const isBehindDialog = () => !!document.querySelector('[aria-modal="true"]:not(.card-modal)')

/**
 * The selections of all open screens with cards. The keys for cards act on the innermost one: on the card in view, and
 * not on the board behind it.
 */
export class CardsSelector extends Injectable('hotkeys') {
  private selections: Selection[] = []
  /** Lives as long as there is a selection. */
  private keys?: Screen

  /** A new selection, the innermost one until its screen ends. */
  push(screen: Screen): Selector<Card> {
    const selection = { selector: new Selector<Card>(), screen }
    this.selections.push(selection)
    this.bindKeys()
    screen.whenEnded(() => {
      this.selections = this.selections.filter((other) => other !== selection)
      if (this.selections.length) return
      this.keys?.end()
      this.keys = undefined
    })
    return selection.selector
  }

  top(): Selector<Card> | undefined {
    return this.selections.at(-1)?.selector
  }

  private bindKeys(): void {
    if (this.keys) return
    this.keys = new Screen(rootScreen)
    const bound = cardHotkeys().map(({ act, ...hotkey }) => ({
      ...hotkey,
      callback: (event: KeyboardEvent) => {
        const { selector, screen } = this.selections.at(-1)!
        if (!selector.selected || isBehindDialog()) return
        event.preventDefault()
        act(selector.selected, screen)
      },
    }))
    this.hotkeys.bind(this.keys, bound)
  }
}
