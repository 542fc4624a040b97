/*
 * Fills eight workspaces with sample cards. Where a workspace has columns or other groups,
 * addContext makes them first, and the groups it returns are handed to tell as the path or the
 * labels of a card. Fields with values also have to exist before the cards, because tell looks
 * them up by name and throws when one is missing.
 */
import { addContext } from '../cards/rules/groups.ts'
import { topCardOf } from '../cards/rules/tree.ts'
import { addField, tell } from './cardsTools.ts'
import { day } from './days.ts'
import type { Sample } from './index.ts'

/** The smaller workspaces: a few cards each, and a move with many aisles. */
export function addSmallBoards({ people, projects }: Sample): void {
  const { ada, ben, chiara, nora } = people
  const { brand, warehouse, roadmap, exhibition, notebook, band, eventPlan, tradeFair } = projects

  const [explore, decide, use] = addContext(brand, { name: 'Phase' }, ['Explore', 'Decide', 'Use'])
  // The same name as a context of the launch, written differently.
  addField(brand, 'choice', 'TEAM', { items: ['Inside', 'Outside'] })
  // The card below sets this field and TEAM by exactly these names, so a renamed field needs the
  // same change in its values.
  addField(brand, 'date', 'Due date')
  const inBrand = { by: chiara, followers: [ada] }
  tell(topCardOf(brand), {
    ...inBrand,
    title: 'A logo that works at 16 pixels',
    through: [explore, decide],
    values: { TEAM: 'Inside', 'Due date': day(9) },
  })
  tell(topCardOf(brand), { ...inBrand, title: 'Colours that printers can keep', through: [explore] })
  tell(topCardOf(brand), {
    ...inBrand,
    title: 'Letters: one family is enough',
    through: [explore, decide, use],
    state: 'completed',
  })

  // The third column alone carries a state: a pallet whose path ends there becomes completed,
  // while the others get no state from their column.
  const [packed, moved, unpacked] = addContext(warehouse, { name: 'Step' }, [
    'To pack',
    'On the way',
    { title: 'Unpacked', card_state: 'completed' },
  ])
  const aisles = addContext(
    warehouse,
    { name: 'Aisle', singular_name: 'aisle', plural_name: 'aisles' },
    Array.from({ length: 20 }, (_, index) => `Aisle ${index + 1}`),
  )
  // Pallets 1 to 40 wait in the first column, all in Aisle 1. From 41 on, the remainder by 3 sets
  // the length of the path: 41 goes through all three columns, 42 stays in the first, 43 reaches
  // the second. Pallets 60 and 80 divide evenly by 20 and join Aisle 1 too, which makes 42 there.
  for (let pallet = 1; pallet <= 90; pallet++) {
    tell(topCardOf(warehouse), {
      title: `Pallet ${String(pallet).padStart(3, '0')}`,
      by: ben,
      age: 20 - pallet / 10,
      through: pallet <= 40 ? [packed] : [packed, moved, unpacked].slice(0, 1 + (pallet % 3)),
      groups: [pallet <= 40 ? aisles[0] : aisles[pallet % aisles.length]],
    })
  }

  const [asked, next, there] = addContext(roadmap, { name: 'When' }, [
    'Asked for',
    'Next',
    { title: 'There', card_state: 'completed' },
  ])
  // What follows the title is the path, so 'Larger letters' goes through two columns and stands in
  // 'Next'.
  for (const [title, ...through] of [
    ['Read articles aloud', asked],
    ['Larger letters', asked, next],
    ['Save articles for later', asked, next, there],
  ] as const) {
    tell(topCardOf(roadmap), { title, by: nora, through: [...through] })
  }

  tell(topCardOf(exhibition), { title: 'Ask the museum for the small hall', by: ada })
  tell(topCardOf(exhibition), { title: 'List of the borrowed lamps', by: ada })

  // A workspace without any context.
  for (const title of ['Call Dad on Sunday', 'Books to give back', 'Ideas for the talk in June']) {
    tell(topCardOf(notebook), { title, by: ada, age: 30 })
  }

  const [learn, play] = addContext(band, { name: 'Songs' }, ['To learn', 'We can play it'])
  tell(topCardOf(band), { title: 'Autumn in Aarhus', by: ben, through: [learn, play], followers: [ada] })
  tell(topCardOf(band), { title: 'Slow train', by: ben, through: [learn], followers: [ada] })

  const [before, during, after] = addContext(eventPlan, { name: 'Part' }, [
    'Before',
    'That day',
    'Afterwards',
  ])
  for (const [title, part] of [
    ['Find a place', before],
    ['Send the invitations', before],
    ['Welcome the guests', during],
    ['Say thank you', after],
  ] as const) {
    tell(topCardOf(eventPlan), { title, by: ada, through: [part] })
  }
  // No column gives this card a state, so it is named outright. Made 200 days ago, it was last
  // updated 20 days ago.
  tell(topCardOf(tradeFair), {
    title: 'Book the stand next to the entrance',
    by: ada,
    age: 200,
    state: 'dropped',
  })
}
