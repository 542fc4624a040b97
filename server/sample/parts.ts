/*
 * Fills the parts workspace with a shelf context, three fields and 5,000 cards. Every value is
 * computed from the card's number by remainders, so the spread of values is the same on each run.
 * Only the first card goes through insertCard; it serves as the pattern for the rest, which are
 * written straight to the table. That is why the counters are recounted at the end.
 */
import { recount } from '../cards/rules/counters.ts'
import { insertCard } from '../cards/rules/create.ts'
import { insertGroup } from '../cards/rules/groups.ts'
import { topCardOf } from '../cards/rules/tree.ts'
import { db } from '../db.ts'
import { userRef } from '../user/users.ts'
import { day, daysAgo } from './days.ts'
import type { Sample } from './index.ts'
import { deep } from './palette.ts'

const shapes = [
  'Hinge',
  'Bracket',
  'Washer',
  'Shade',
  'Socket',
  'Cable',
  'Dimmer',
  'Base plate',
  'Spring',
  'Arm',
]
const metals = ['brass', 'steel', 'aluminium', 'copper', 'oak', 'black', 'white']

const colors = Object.values(deep)

/** A workspace as it looks after years: 5,000 cards in 30 groups. */
export function addParts({ people: { ada, ben, chiara }, projects: { parts } }: Sample): void {
  const board = topCardOf(parts)
  const shelf = db.groupTypes.insert({
    name: 'Shelf',
    singular_name: 'shelf',
    plural_name: 'shelves',
    description: null,
    icon: 'archive',
    scope: 'project',
    one_group_per_card: true,
    auto_random_color: false,
    auto_assign_period: null,
    used_by: [parts.id],
    is_project_specific: true,
    owner: parts.owner,
    attribute_id: null,
  })
  const shelves = Array.from({ length: 30 }, (_, index) =>
    insertGroup(shelf, board, {
      title: `Shelf ${String(index + 1).padStart(2, '0')}`,
      color: colors[index % colors.length],
    }),
  )
  const field = (name: string, type: 'number' | 'date' | 'members') => {
    const { id } = db.fieldIds.insert({})
    // The position is read before the push, so it equals the index the new field gets.
    parts.attributes.push({ id, name, type, options: {}, container: null, position: parts.attributes.length })
    return id
  }
  const stock = field('In stock', 'number')
  const counted = field('Count again by', 'date')
  const keeper = field('Keeper', 'members')

  const first = insertCard(ben, { project_id: parts.id, parent_id: board.id, title: 'Hinge, brass, 0001' })
  const keepers = [ada, ben, chiara]
  for (let number = 1; number <= 5000; number++) {
    // Card 1 lands on Shelf 02 and card 30 on Shelf 01.
    const { id, type_id } = shelves[number % shelves.length]
    const finished = number % 9 === 0
    const card: typeof first = {
      ...first,
      ref: number,
      position: number,
      title: `${shapes[number % shapes.length]}, ${metals[number % metals.length]}, ${String(number).padStart(4, '0')}`,
      groups: [{ id, type_id, position: Math.floor((number - 1) / shelves.length) }],
      attributes: [
        { id: stock, name: 'In stock', type: 'number', value: (number * 37) % 400 },
        ...(number % 4
          ? []
          : [
              {
                id: counted,
                name: 'Count again by',
                type: 'date' as const,
                value: { start: null, end: day((number % 60) - 15) },
              },
            ]),
        ...(number % 3
          ? []
          : [{ id: keeper, name: 'Keeper', type: 'members' as const, value: [keepers[number % 2].id] }]),
      ],
      state: finished ? 'completed' : 'undecided',
      finished,
      created_by: userRef(keepers[number % 3]),
      created_at: daysAgo(900 - number / 6),
      updated_at: daysAgo((number * 7) % 300),
    }
    // Card 1 is already stored, so it is overwritten in place under its own id. Its title becomes
    // 'Bracket, steel, 0001'.
    if (number === 1) Object.assign(first, card, { id: first.id })
    else db.cards.insert(card)
  }
  recount()
}
