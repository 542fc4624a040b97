import { services } from '@/app/registry'

/** What the type check must notice, and what it must let pass. */
export function calls({ cardsService, userService } = services) {
  cardsService.set_attribute(3, ['a'], 5).post((card: { id: number }) => card.id)
  cardsService.get_attribute_value.prepare({ card_id: 5, attr_id: 3 }).get((value) => value)
  void userService.get_info
    .prepare()
    .get<{ id: number }>()
    .then(({ data }) => data.id)

  // @ts-expect-error -- no such action
  void cardsService.get_crad
  // @ts-expect-error -- misspelt parameter
  cardsService.update.prepare({ card_id: 5, titel: 'New' })
  // @ts-expect-error -- the path lacks a value
  cardsService.update.prepare({ title: 'New' })
  // @ts-expect-error -- a record in the place of its id
  cardsService.get_card({ id: 5 })
  // @ts-expect-error -- one value too many
  cardsService.get_card(5, true)
  // @ts-expect-error -- the server only reads here
  void cardsService.list_states(5).put
}
