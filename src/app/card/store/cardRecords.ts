import { percentage } from '@/app/common/percentage'
import { withServices } from '@/app/registry'
import type { Card, CardStateId, Id } from '@/services/records'
import { Store, StoreTextIndexMixin, type Changes } from '@/store'
import {
  consequencesOf,
  groupsWithNewPlaces,
  standingOf,
  type Consequences,
  type CountChange,
  type Standing,
} from './consequences'
import { isLinkTo, shownBy } from './links'

/** A change in progress: how the cards that it touches stood before, and what it says of them itself. */
class CardChange {
  readonly before = new Map<Card, Standing | null>()
  readonly counted = new Set<Card>()
  readonly placed = new Set<Card>()

  note(card: Card, told: object): void {
    if ('nb_children' in told) this.counted.add(card)
    if ('groups' in told) this.placed.add(card)
  }
}

/**
 * Cards, and what depends on them: whenever a card changes, the counters of its parent and groups, the places of the
 * cards behind it in groups that it leaves, and the links to it follow by themselves.
 */
export class CardRecords extends withServices(StoreTextIndexMixin(Store<Card>), 'cardGroupStore') {
  override typeName = 'card'
  /** Cards are saved workspace by workspace, as snapshots, never all together. */
  override enableLocalStorage = false
  override localStorageScopedKey = true
  override indexProperties = ['is_archived', 'parent_id', 'project_id', 'is_link'] as const

  /**
   * Where this device has counted or shifted cards by itself: boards, groups, and places in the order of workspaces.
   * Whoever compares them with the server empties these.
   */
  readonly stirred = { parents: new Set<Id>(), groups: new Set<Id>(), places: new Set<number>() }

  private change?: CardChange
  private isTakingOver = false
  /** Cards whose links are being updated: links in a circle would never end. */
  private readonly shown = new Set<Card>()

  /** `isNew`: the card was created just now, so its parent and groups don't count it yet. */
  override insert(card: Partial<Card>, isNew = false): Card {
    // Some answers hold cards in a short form.
    card.path ??= []
    card.groups ??= []
    card.attributes ??= []
    return this.transaction(() => {
      const stored = super.insert(card)
      // The server will name it; nobody searches for it until then.
      if (stored._temp) this.textIndex.remove(stored.id)
      for (const link of this.linksTo(stored)) if (link.broken_link) this.update(link, { broken_link: false })
      if (isNew) this.apply(consequencesOf([[null, standingOf(stored)]]))
      return stored
    })
  }

  /** Say what changes in `card` or `props`: what was written into the stored record before cannot be followed. */
  override update(card: Partial<Card>, props?: Changes<Card> | null, specifier?: unknown): Card {
    return this.follow((change) => {
      const stored = this.data.get(card.id)
      if (stored && change) {
        if (card !== stored) change.note(stored, card)
        if (props) change.note(stored, props)
      }
      return this.write(card, props, specifier)
    })
  }

  override updateMany(...args: Parameters<Store<Card>['updateMany']>): Card[] {
    return this.root.follow(() => super.updateMany(...args))
  }

  override upsertMany(...args: Parameters<Store<Card>['upsertMany']>): Card[] {
    return this.root.follow(() => super.upsertMany(...args))
  }

  /**
   * Stores cards of a complete list from the server. All counters and places in it are right already, and so are
   * those of the groups, which came before: nothing follows. A card that is being written waits for its own answer.
   */
  takeOver(cards: readonly Card[]): Card[] {
    const { root } = this
    root.isTakingOver = true
    try {
      const keepIfWritten = (card: Card) => (root.isLocked(card) && root.tryGet(card.id)) || card
      return root.upsertMany(cards.map(keepIfWritten))
    } finally {
      root.isTakingOver = false
    }
  }

  /** Its parent and groups still count the card if it has not been archived before. */
  override remove(card: Partial<Card>): Card {
    return this.transaction(() => {
      const removed = super.remove(card)
      for (const link of this.linksTo(removed)) this.update(link, { broken_link: true })
      return removed
    })
  }

  /** For changes of places alone, which may touch every card of a workspace. */
  protected announce(card: Card): void {
    this.root._afterChange('updated', card)
  }

  /** The group by whose name a card's state goes: the present one as long as it fits, else the first that does. */
  protected aliasOf({ groups, state_alias_id }: Card, state: CardStateId): Id | null {
    const fitting = groups.filter(({ id }) => {
      const group = this.cardGroupStore.tryGet(id)
      return group?.card_state === state && !group.is_archived
    })
    return (fitting.find(({ id }) => id === state_alias_id) ?? fitting[0])?.id ?? null
  }

  private write(card: Partial<Card>, props?: Changes<Card> | null, specifier?: unknown): Card {
    const held = this.data.get(card.id)
    if (held && this.change && !this.change.before.has(held)) this.change.before.set(held, standingOf(held))
    const position = held?.position
    const stored = super.update(card, props, specifier)
    if (this.change && position !== undefined && position !== stored.position)
      this.stirred.places.add(position).add(stored.position)
    if (stored._temp) this.textIndex.remove(stored.id)
    if (!this.shown.has(stored)) {
      this.shown.add(stored)
      for (const link of this.linksTo(stored)) {
        const { state = link.state, ...shown } = shownBy(link, stored)
        // A mirror has groups of its own, whose names may not fit the new state.
        const ofState = state === link.state ? {} : { state, state_alias_id: this.aliasOf(link, state) }
        this.write(link, { ...shown, ...ofState })
      }
      this.shown.delete(stored)
    }
    return stored
  }

  /** For a card of a workspace that was closed while the card was being saved: there may be links to it in others. */
  showOnLinks(card: Card): void {
    for (const link of this.linksTo(card)) this.update(link, shownBy(link, card))
  }

  linksTo(card: Card): Card[] {
    const links: Card[] = []
    for (const link of this.data.lookUp('is_link', true) ?? []) if (isLinkTo(link, card)) links.push(link)
    return links
  }

  /** Runs a change and then what follows from it, once for all cards that it touches. */
  private follow<Result>(run: (change?: CardChange) => Result): Result {
    if (this.change || this.isTakingOver) return this.transaction(() => run(this.change))
    return this.transaction(() => {
      const change = new CardChange()
      this.change = change
      let result: Result
      try {
        result = run(change)
      } finally {
        this.change = undefined
      }
      const changes = [...change.before].map(([card, before]) => [before, standingOf(card)] as const)
      for (const id of groupsWithNewPlaces(changes)) this.stirred.groups.add(id)
      this.apply(consequencesOf(changes), change)
      return result
    })
  }

  private apply({ parents, groups, gaps }: Consequences, change?: CardChange): void {
    for (const [parentId, lines] of gaps) this.closeGaps(parentId, lines, change?.placed)
    for (const [id, counts] of parents) this.countChildren(id, counts, change?.counted)
    if (!groups.size) return
    this.cardGroupStore.transaction(() => {
      for (const [id, { cards, finished }] of groups)
        this.cardGroupStore.refreshProgress({ id }, cards, finished)
    })
  }

  private countChildren(id: Id, { cards, finished }: CountChange, counted?: Set<Card>): void {
    this.stirred.parents.add(id)
    const parent = this.data.get(id)
    if (!parent || counted?.has(parent)) return
    const nb_children = parent.nb_children + cards
    const nb_finished_children = parent.nb_finished_children + finished
    const nb_completed_pct = percentage(nb_finished_children, nb_children)
    this.write(parent, { nb_children, nb_finished_children, nb_completed_pct })
  }

  private closeGaps(parentId: Id | null, lines: Map<Id, number[]>, placed?: Set<Card>): void {
    // Of a group that is gone, nobody sees the order any more.
    for (const id of lines.keys()) if (!this.cardGroupStore.exists(id)) lines.delete(id)
    if (!lines.size) return
    for (const card of this.data.lookUp('parent_id', parentId) ?? []) {
      if (card.is_archived || placed?.has(card)) continue
      let hasMoved = false
      for (const membership of card.groups) {
        const before = lines.get(membership.id)?.filter((place) => place <= membership.position).length
        if (!before) continue
        membership.position -= before
        hasMoved = true
      }
      if (hasMoved) this.announce(card)
    }
  }
}
