import { newCard } from '@/app/card/cardActions/newCard'
import { sendOnce } from '@/app/common/records/sendOnce'
import { write } from '@/app/common/records/write'
import { services } from '@/app/registry'
import type { Card, CardGroup, Id } from '@/services/records'
import type { NewGroup } from '../cardGroupActions'

/** By group and target. What was broken off goes on at the next try. */
const begun = new Map<string, { copy: NewGroup; copied: Set<Id> }>()

/** The server copies no groups: this makes one with the same settings, and copies the cards of `cardsOf` into it. */
export async function copyGroup(group: CardGroup, target: Card, cardsOf: Card | null): Promise<void> {
  const { cardGroupActions, cardGroupStore, cardsService, cardStore, cardWriter } = services
  const children = cardsOf ? await cardStore.loader().loadChildrenOf(cardsOf) : []
  const placeOf = (card: Card) => card.groups.find(({ id }) => id === group.id)?.position ?? -1
  const cards = children.filter((card) => placeOf(card) >= 0).sort((a, b) => placeOf(a) - placeOf(b))

  const key = `${group.id} ${target.id}`
  const former = begun.get(key)
  begun.delete(key)
  const { copy, copied } =
    cardGroupStore.tryGet(former?.copy.id)?.is_archived === false
      ? former!
      : // With a team's scope it would be created through the open board.
        { copy: { ...group, id: undefined, scope: undefined, parent_id: target.id }, copied: new Set<Id>() }
  if (!copy.id) await cardGroupActions.createFromObject(copy)
  begun.set(key, { copy, copied })
  // One after the other, so that they keep their order.
  for (const { id, title } of cards.filter(({ id }) => !copied.has(id))) {
    const request = cardsService.copy.prepare({ card_id: id, parent_id: target.id, group_id: [copy.id] })
    const made = newCard(`from ${id} in group ${copy.id}`, target.project_id, {
      parent_id: target.id,
      title,
    })
    await write({
      send: sendOnce(request.post, made),
      save: (answer: Card | null) => answer && cardWriter.insertCreated(answer),
    })
    copied.add(id)
  }
  begun.delete(key)
}
