import { enumerate } from '@/app/common/text/enumerate'
import type { OnRefused } from '@/app/common/records/write'
import { Injectable } from '@/app/registry'
import type { Card, CardGroup, CardGroupType, CardModel, CardState, Id } from '@/services/records'
import { groupsIn, type GroupList } from './cardCreation'
import { hasMoved } from './cardStanding'
import type { OnCard } from './cardWriter'

type Position = number | null | undefined

interface Move {
  action: 'relocate' | 'add_to_group' | 'remove_from_group' | 'switch_group' | 'remove_from_group_type'
  values: Record<string, Id | Id[] | null | undefined>
  /** Moves the card in the store; the answer moves it back. */
  change: (card: Card) => () => void
  /** The groups that it comes into. */
  into?: CardGroup[]
  done?: OnCard
  failed?: OnRefused
}

/** Where a move has brought a card, and where those that followed it have: they may have arrived, too. */
interface Place {
  isThere: (card: Card) => boolean
  next?: Place
}
const latest = new WeakMap<Card, Place>()

const idsOf = (groups: CardGroup[]): Id[] => groups.map(({ id }) => id)

/**
 * Moves cards between groups and in the order of their workspace. Moves show at once. `failed` runs
 * when everything is as it was before.
 */
export class CardMoves extends Injectable(
  'cardGroupStore',
  'cardsService',
  'cardStateStore',
  'cardStore',
  'cardWriter',
) {
  /** Into the groups, at a place or at the end, and out of the others of their types. */
  relocate(card: Card, groups: GroupList, position?: Position, done?: OnCard, failed?: OnRefused): void {
    const targets = groupsIn(groups)
    this.move(card, {
      action: 'relocate',
      values: { parent_id: card.parent_id, group_id: idsOf(targets), position },
      change: this.intoGroups(targets, position, true),
      into: targets,
      done,
      failed,
    })
  }

  /** The card keeps its other groups. */
  addToGroup(card: Card, groups: GroupList, position?: Position, done?: OnCard, failed?: OnRefused): void {
    const targets = groupsIn(groups)
    this.move(card, {
      action: 'add_to_group',
      values: { group_id: idsOf(targets), position },
      change: this.intoGroups(targets, position, false),
      into: targets,
      done,
      failed,
    })
  }

  removeFromGroup(card: Card, groups: GroupList, done?: OnCard, failed?: OnRefused): void {
    const targets = groupsIn(groups)
    this.move(card, {
      action: 'remove_from_group',
      values: { group_id: idsOf(targets) },
      change: (held) =>
        this.cardWriter.changeStanding(held, () => {
          for (const group of targets) this.cardStore.removeFromGroup(held, group)
        }),
      done,
      failed,
    })
  }

  switchGroup(
    card: Card,
    oldGroup: CardGroup,
    newGroup: CardGroup,
    position?: Position,
    done?: OnCard,
    failed?: OnRefused,
  ): void {
    this.move(card, {
      action: 'switch_group',
      values: { old_group_id: oldGroup.id, new_group_id: newGroup.id, position },
      change: (held) =>
        this.cardWriter.changeStanding(held, () =>
          this.cardStore.switchGroup(held, oldGroup, newGroup, position),
        ),
      into: [newGroup],
      done,
      failed,
    })
  }

  toggleGroup(card: Card, group: CardGroup, done?: OnCard, failed?: OnRefused): void {
    if (card.groups.some(({ id }) => id === group.id)) this.removeFromGroup(card, group, done, failed)
    else this.addToGroup(card, group, null, done, failed)
  }

  /** To another place in the order of the workspace, by which cards without a group are sorted. */
  moveInUngrouped(card: Card, position: number, done?: OnCard, failed?: OnRefused): void {
    const undo = this.reorder(card, position)
    this.move(card, { action: 'relocate', values: { position }, change: () => undo, done, failed })
  }

  /** Out of all groups of the type. Without a position the card keeps its place in the workspace. */
  removeFromGroupType(
    card: Card,
    groupType: Pick<CardGroupType, 'id'>,
    position?: Position,
    done?: OnCard,
    failed?: OnRefused,
  ): void {
    const putBack = position == null ? () => {} : this.reorder(card, position)
    this.move(card, {
      action: 'remove_from_group_type',
      values: { type_id: groupType.id, position },
      change: (held) => {
        const rejoin = this.cardWriter.changeStanding(held, () =>
          this.cardStore.removeCardFromGroupType(held, groupType),
        )
        return () => {
          rejoin()
          putBack()
        }
      },
      done,
      failed,
    })
  }

  /** A group that stands for a state takes the card in. */
  setState(card: Card, state: Pick<CardState, 'id'>, done?: () => void, failed?: OnRefused): void {
    this.cardWriter.write<Card>(card, {
      send: ({ id }) => this.cardsService.update.prepare({ card_id: id, state: state.id }).put,
      lookUp: (held) =>
        this.cardWriter.lookUp(held, (found) => [found.state, found.state_alias_id].includes(state.id)),
      save: (answer) => {
        const held = this.cardWriter.merge(answer)
        const group = this.cardGroupStore.tryGet(state.id)
        if (group && !held.groups.some(({ id }) => id === group.id)) this.cardStore.relocate(held, group)
      },
      told: (held) => this.cardStateStore.tryGet(held.state_alias_id ?? held.state)?.label,
      done: () => done?.(),
      failed,
    })
  }

  toggleMarkAsCompleted(card: Card, done?: () => void, failed?: OnRefused): void {
    const [state] = this.cardStateStore.getAvailableForCard(card, card.finished ? 'waiting' : 'completed')
    this.setState(card, state, done, failed)
  }

  /** Values that the new type has no field for are lost. */
  switchModel(card: Card, model: CardModel | null, done?: OnCard, failed?: OnRefused): void {
    const model_id = !model || model.base_model_type ? null : model.id
    this.cardWriter.write<Card>(card, {
      send: ({ id }) => this.cardsService.switch_model.prepare({ card_id: id, model_id }).post,
      lookUp: (held) => this.cardWriter.lookUp(held, (found) => found.model_id === model_id),
      done,
      failed,
    })
  }

  private move(card: Card, { action, values, change, into, done, failed }: Move): void {
    const send = ({ id }: Card) => this.cardsService[action].prepare({ card_id: id, ...values }).post
    let moved: Place | undefined
    const lookUp = (held: Card) =>
      this.cardWriter.lookUp(held, (found) => {
        let place = moved
        while (place && !place.isThere(found)) place = place.next
        return !!place
      })
    this.cardWriter.write<Card>(card, {
      change(held) {
        // The answer to the move before this one may put the card back there.
        const copy = () => ({ ...held, groups: held.groups.map((membership) => ({ ...membership })) })
        const from = copy()
        const undo = change(held)
        const to = copy()
        // Only the server knows where the end of a group is: cards of other boards may count in it, too.
        moved = { isThere: (found) => hasMoved(from, to, found, values.position != null) }
        const before = latest.get(held)
        if (before) before.next = moved
        latest.set(held, moved)
        return undo
      },
      send,
      lookUp,
      save: this.saveMove(values),
      told: into?.length ? () => enumerate(into.map(({ title }) => title)) : undefined,
      done,
      failed,
    })
  }

  /** The server may have given the card another place in the workspace than the one asked for. */
  private saveMove({ group_id, new_group_id, position }: Move['values']) {
    const isInOrder = !group_id && !new_group_id && position != null
    return (answer: Card, card: Card) => {
      if (isInOrder) this.cardStore.reorderCards(card, answer.position, card.position)
      this.cardWriter.merge(answer, true)
    }
  }

  private intoGroups(groups: CardGroup[], position: Position, isAlone: boolean) {
    return (card: Card) =>
      this.cardWriter.changeStanding(card, () => {
        for (const group of groups) {
          // Without a position, a card keeps its place in a group where it is already.
          if (position == null && card.groups.some(({ id }) => id === group.id)) continue
          if (isAlone) this.cardStore.relocate(card, group, position)
          else this.cardStore.addToGroup(card, group, position)
        }
      })
  }

  private reorder(card: Card, position: number): () => void {
    const { cardStore } = this
    const before = card.position
    cardStore.reorderCards(card, position, before)
    return () => {
      // Unless it has been moved again.
      if (card.position === position) cardStore.reorderCards(card, before, position)
    }
  }
}
