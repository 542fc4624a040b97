import { _, translation } from '@/app/common/translation'
import { withServices, type Services } from '@/app/registry'
import type { Card, CardGroup, CardState, CardStateId, Id } from '@/services/records'
import { Matchers, Store, StoreLoader } from '@/store'

/** In the order in which lists sort by state. */
const builtinStates = (): CardState[] => [
  { id: 'undecided', label: _('Undecided'), icon: null, finished: false },
  { id: 'dropped', label: _('Dropped'), icon: 'times', finished: true },
  { id: 'accepted', label: _('Accepted'), icon: null, finished: false },
  { id: 'in_progress', label: _('In Progress'), icon: 'play', finished: false },
  { id: 'waiting', label: _('Waiting'), icon: 'pause', finished: false },
  { id: 'completed', label: _('Completed'), icon: 'check-square-o', finished: true },
  { id: 'closed', label: _('Closed'), icon: null, finished: true },
]

/** The built-in states, and the groups that stand for one of them under their own name (aliases). */
export class CardStateStore extends withServices(
  Store<CardState, CardStateStoreLoader>,
  'cardGroupStore',
  'cardGroupTypeStore',
  'cardStore',
  'projectStore',
) {
  override typeName = 'cardState'

  /** The server sends the built-in states too, under their English names. */
  override format(state: CardState): CardState {
    const builtin = builtinStates().find(({ id }) => id === state.id)
    return builtin ? { ...state, label: builtin.label } : state
  }

  override insert(state: Partial<CardState>): CardState {
    const held = typeof state.id === 'string' && this.tryGet(state.id)
    return held || super.insert(state)
  }

  /** The label of a state that the server names in English, "In Progress". What people have named stays. */
  labelOf(name: string): string {
    return this.tryGet(name.toLowerCase().replaceAll(' ', '_'))?.label ?? name
  }

  /** The state that a card shows. */
  getForCard({ state, state_alias_id }: Card): CardState {
    return (state_alias_id !== null && this.tryGet(state_alias_id)) || this.get(state)
  }

  getBuiltinStates(filterState?: Id): CardState[] {
    return this.query({ alias: Matchers.isUndefined, ...(filterState && { id: filterState }) }).toArray()
  }

  /** The aliases that a card can take, in the order of their groups. `filterGroups` names the only ones wanted. */
  getAvailableAliasesForCard(card: Card, filterState?: Id, filterGroups?: readonly Id[]): CardState[] {
    const project = this.projectStore.get(card.project_id)
    const types = this.cardGroupTypeStore.scopedByEnabled(project, true)
    const isInReach = ({ scope, owner, parent_id }: CardGroup) => {
      if (scope === 'org') return owner?.id === project.owner.id && owner.type === project.owner.type
      return parent_id === (scope === 'project' ? project.top_level_card.id : card.parent_id)
    }
    return this.query({ alias: Matchers.notNull })
      .toArray()
      .flatMap((state) => {
        const group = this.cardGroupStore.tryGet(state.id)
        const isWanted = !filterGroups || filterGroups.includes(state.id)
        return group && isWanted && types.exists(group.type_id) && isInReach(group) ? [{ state, group }] : []
      })
      .sort(
        ({ group: a }, { group: b }) =>
          Number(a.type_id) - Number(b.type_id) || a.position - b.position || a.title.localeCompare(b.title),
      )
      .map(({ state }) => state)
      .filter(({ id, alias }) => !filterState || id === filterState || alias === filterState)
  }

  /** The states to offer for a card: aliases take the place of the built-in state that they stand for. */
  getAvailableForCard(card: Card, filterState?: Id): CardState[] {
    const aliases = this.getAvailableAliasesForCard(card, filterState)
    return this.getBuiltinStates(filterState).flatMap((state) => {
      const standingFor = aliases.filter(({ alias }) => alias === state.id)
      return standingFor.length ? standingFor : state
    })
  }

  /** Keeps the alias of a group in step with it. Call it whenever a group was created, saved, archived or restored. */
  createOrUpdateAliasFromGroup(group: CardGroup): void {
    const { id, parent_id, card_state, title, icon, is_archived } = group
    const builtin = card_state && !is_archived ? this.tryGet(card_state) : null
    if (builtin) {
      this.upsert({
        id,
        parent_id,
        alias: card_state as CardStateId,
        label: title,
        icon: icon || builtin.icon,
        finished: builtin.finished,
      })
    } else if (this.exists(id)) this.removeById(id)
    else return
    const isOutdated = (card: Card) => card.state_alias_id === id && (!builtin || card.state !== card_state)
    this.cardStore.updateMany(this.cardStore.query(isOutdated).toArray(), { state_alias_id: null })
  }
}

export class CardStateStoreLoader extends withServices(StoreLoader<CardStateStore>, 'cardsService') {
  loadAvailableForCard(card: Pick<Card, 'id'>): Promise<CardState[]> {
    return this._loadMany(this.cardsService.list_states, { card_id: card.id })
  }
}

/** Every card shows a state, so these are there at all times, in the user's language. */
export function keepBuiltinStates({ cardStateStore }: Services): void {
  const fill = async () => {
    await cardStateStore.whenRestored()
    cardStateStore.upsertMany(builtinStates())
  }
  translation.on(() => void fill())
  cardStateStore.on('cleared', () => void fill())
}
