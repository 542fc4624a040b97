import type { Selector } from '@/app/common/selector'
import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Card } from '@/services/records'
import type { Off } from '@/store'
import { cardHotkeyCombos } from './cardHotkeys'
import { CardSelector, type CardHotkey } from './CardSelector'
import { navigationHotkeys } from './navigationHotkeys'

declare module '@/app/registry' {
  interface Services {
    cardsSelector: CardsSelector
  }
}

/** False for no keys that move the selection, or those to use in place of the usual ones. */
type Navigation = false | CardHotkey[]
type Validator = (selector: CardSelector, event: KeyboardEvent) => boolean

type Operation = {
  [Name in keyof CardSelector]-?: CardSelector[Name] extends (...args: never) => unknown ? Name : never
}[keyof CardSelector]

const pressesControl = ({ key, target }: KeyboardEvent): boolean =>
  key === 'Enter' && target instanceof Element && target.matches('button, a[href], summary, [role="button"]')

/**
 * Letters are for the card that has the focus, in a list or as the open one, or for the selected card while nothing has
 * it. On a value or a button they are the rest of a word that was meant for a field.
 */
function isWord({ key, target }: KeyboardEvent, card?: Card): boolean {
  const ofCard = card ? `[data-card="${card.id}"]` : '[data-card]'
  return key.length === 1 && !(target as Element).matches(`body, ${ofCard}, :has(.card-view)`)
}

/** The selections of all open screens with cards. Keys act on the current one: the newest, or the one last used. */
export class CardsSelector {
  private selectors: CardSelector[] = []
  private readonly withCardKeys = new Set<Screen>()
  private readonly withNavigation = new Set<Screen>()

  /** A new selection with its keys, until the screen ends. A board may come behind an open card, which keeps them. */
  push(screen: Screen, navigation?: Navigation): CardSelector {
    const selector = new CardSelector(screen)
    const place = navigation === false ? this.selectors.length : this.lastList() + 1
    this.bindHotkeys(screen, navigation)
    this.selectors.splice(place, 0, selector)
    screen.whenEnded(() => (this.selectors = this.selectors.filter((other) => other !== selector)))
    return selector
  }

  top(): CardSelector | undefined {
    return this.selectors.at(-1)
  }

  listWith(card: Card): CardSelector | undefined {
    return this.selectors.findLast(({ pages }) => pages.some(({ items }) => items.includes(card)))
  }

  /** The user has turned to this selection. An open card, whose selection does not move, keeps the keys all the same. */
  use(selector: Selector<Card>): void {
    const { selectors } = this
    const from = selectors.indexOf(selector as CardSelector)
    const to = this.lastList()
    if (from >= 0 && from < to) selectors.splice(to, 0, ...selectors.splice(from, 1))
  }

  areHotkeysBinded(): boolean {
    return this.withCardKeys.size > 0
  }

  areNavigationHotkeysBinded(): boolean {
    return this.withNavigation.size > 0
  }

  bindHotkeys(screen: Screen, navigation?: Navigation): void {
    this.bindOnce(this.withCardKeys, screen, cardHotkeyCombos.get())
    if (navigation !== false) this.bindNavigationHotkeys(screen, navigation)
  }

  bindNavigationHotkeys(screen: Screen, specs = navigationHotkeys()): void {
    this.bindOnce(this.withNavigation, screen, specs)
  }

  /** Keys that act on the current selection, for as long as the screen lives. */
  hotkeys(screen: Screen, specs: CardHotkey[], validator?: Validator): Off {
    return services.hotkeys.bind(
      screen,
      specs.map((spec) => ({
        combo: spec.combo,
        description: spec.description,
        when: (event) => {
          const selector = this.top()
          if (!selector || !this.reaches(screen, selector)) return false
          if (pressesControl(event) || isWord(event, selector.card)) return false
          return (spec.needsCard === false || !!selector.card) && (validator?.(selector, event) ?? true)
        },
        callback: (event) => {
          const selector = this.top()!
          event.preventDefault()
          spec.callback(selector.card!, selector, event)
        },
      })),
    )
  }

  reset = this.passOn('reset')
  addPage = this.passOn('addPage')
  resetPages = this.passOn('resetPages')
  findPage = this.passOn('findPage')
  replacePageItems = this.passOn('replacePageItems')
  removePage = this.passOn('removePage')
  prev = this.passOn('prev')
  next = this.passOn('next')
  prevPage = this.passOn('prevPage')
  nextPage = this.passOn('nextPage')
  select = this.passOn('select')
  unselect = this.passOn('unselect')
  focus = this.passOn('focus')
  goOn = this.passOn('goOn')
  on = this.passOn('on')
  onUnselect = this.passOn('onUnselect')
  onForScreen = this.passOn('onForScreen')
  onUnselectForScreen = this.passOn('onUnselectForScreen')
  nextHorizontalPage = this.nextPage
  prevHorizontalPage = this.prevPage

  private lastList(): number {
    return this.selectors.findLastIndex(({ screen }) => this.withNavigation.has(screen))
  }

  private passOn<Name extends Operation>(name: Name) {
    return (...args: Parameters<CardSelector[Name]>) => {
      const selector = this.top()
      return (selector && Reflect.apply(selector[name], selector, args)) as
        ReturnType<CardSelector[Name]> | undefined
    }
  }

  private bindOnce(bound: Set<Screen>, screen: Screen, specs: CardHotkey[]): void {
    if (bound.has(screen)) return
    bound.add(screen)
    screen.whenEnded(() => bound.delete(screen))
    this.hotkeys(screen, specs)
  }

  /** Of two lists side by side, the keys that one has bound are not for the other. */
  private reaches(screen: Screen, current: CardSelector): boolean {
    const around = this.selectors.filter((selector) => screen.isWithin(selector.screen))
    return !around.length || around.some((selector) => current.screen.isWithin(selector.screen))
  }
}
