/*
 * Adds comments, activities and a reminder to cards that exist already. Cards are found by title
 * through cardNamed, so the stories have to be told first, and a changed title breaks the start
 * with an error. Comments and their activities are written by the same helpers that tell uses,
 * with times in days before now.
 */
import { cardRef, groupRef } from '../cards/rules/journal.ts'
import { topCardOf } from '../cards/rules/tree.ts'
import { db, type StoredCard, type StoredUser } from '../db.ts'
import { userRef } from '../user/users.ts'
import { comment, happened } from './cardsTools.ts'
import { day } from './days.ts'
import type { Sample } from './index.ts'

/**
 * Skips links because addLink gives them the title of their target, and either could come first.
 * With two cards of the same title the first one found is used, so titles looked up here should be
 * unique.
 */
export function cardNamed(title: string): StoredCard {
  const card = db.cards.first((each) => each.title === title && !each.is_link)
  if (!card) throw new Error(`The sample has no card “${title}”`)
  return card
}

/**
 * Returns the comments in the order of the lines, which lets callers pick one by its position.
 */
const talk = (card: StoredCard, ...lines: [who: StoredUser, daysAgo: number, text: string][]) =>
  lines.map(([who, days, text]) => comment(card, who, days, text))

function addTalk({ people: { ada, ben, chiara, dieter, elif_92: elif, mo } }: Sample): void {
  const boxes = cardNamed('Order 400 sample boxes')
  const packaging = cardNamed('Packaging without plastic')
  // Takes the third comment, Ada's decision, to pin it below. A line added before it would pin
  // another one.
  const [, , decision] = talk(
    boxes,
    [
      mo,
      6,
      'Two offers are in:\n\n| Printer | Per box | Ready in |\n|---|---|---|\n| Harbour Press | 1.90 | 3 weeks |\n| Falk & Daughter | 2.30 | 9 days |',
    ],
    [
      ben,
      5.7,
      `Three weeks leave no room for a second proof, and the tray may still change (#${packaging.ref} is open).`,
    ],
    [ada, 5.5, '**We take Falk & Daughter.** 160 more is cheaper than a launch without boxes.'],
    [mo, 1.5, 'The proof has come. The green is a little colder than the lamp; I would let it pass.'],
    [chiara, 1.4, 'I would not. Beside the lamp it looks like a mistake. I have sent them a painted sample.'],
  )
  decision.is_pinned = true
  // Dated just before the comment of 1.5 days ago that says the proof has come.
  happened(boxes, mo, 1.6, {
    verb: 'UPDATE',
    message: '{actor} added {object} to {target}',
    object: { type: 'link', value: { url: 'https://example.com/proofs/halo-box', msg: 'Proof of the box' } },
    target: cardRef(boxes),
  })

  talk(
    packaging,
    [chiara, 1.8, 'What if there is no window at all, and we print the lamp on the tray?'],
    [mo, 1.1, 'Dropped six of those from the loading ramp. Five lamps survived. The sixth met the forklift.'],
  )
  talk(
    cardNamed('Write to the twelve magazines'),
    [
      elif,
      4,
      'First lines, before I send them twelve times:\n\n> We made a lamp that you can repair with one screwdriver. May we lend you both?',
    ],
    [ben, 3.9, 'Do we have twelve screwdrivers?'],
    [elif, 3.8, 'We do now.'],
  )
  const flicker = cardNamed('My Halo flickers when the fridge starts')
  // This one answer is marked to be shown in the request that the flicker card came from.
  const [answer] = talk(flicker, [
    dieter,
    3,
    'Dear Ms Blum, it is the dimmer and not your fridge. A new one is on its way, free of charge.',
  ])
  answer.show_in_request = true
}

/** The kinds of activity that telling a card's story leaves out. */
function addActivities({ people: { ada, ben, chiara }, projects: { launch } }: Sample): void {
  const page = cardNamed('Product page for the Halo lamp')
  // The page needs a field 'Owner' by this name; without it the next statement fails on
  // `owner.id`.
  const owner = page.attributes.find(({ name }) => name === 'Owner')!
  happened(page, ada, 14, {
    verb: 'UPDATE',
    message: '{actor} updated {object} on {target}',
    object: { type: 'Attribute', id: owner.id, value: owner.name },
    sub_object: { type: 'User', id: chiara.id, value: userRef(chiara) },
    target: cardRef(page),
  })
  const radio = cardNamed('Radio advertisement')
  // Writes the entry only; the card itself is not changed here.
  happened(radio, ben, 11, { verb: 'ARCHIVE', message: '{actor} archived {object}', object: cardRef(radio) })

  const board = topCardOf(launch)
  // Takes whichever group under the board is found first, so the activity depends on the launch
  // having a column.
  const column = db.groups.first(({ parent_id }) => parent_id === board.id)!
  happened(board, ada, 60, { verb: 'CREATE', message: '{actor} created {object}', object: groupRef(column) })
  happened(board, chiara, 58, { verb: 'JOIN', message: '{actor} joined {object}', object: launch.title })
}

function addReminder({ people: { ada } }: Sample): void {
  const page = cardNamed('Product page for the Halo lamp')
  // Falls at midnight at the start of the day after tomorrow. The card must have a field 'Due
  // date', because its id is stored with the reminder.
  db.reminders.insert({
    user_id: ada.id,
    card_id: page.id,
    targets: ['subscribers', 'creator'],
    reminding_date: `${day(2)} 00:00:00`,
    attribute_id: page.attributes.find(({ name }) => name === 'Due date')!.id,
    user_target: null,
  })
}

/** What people have said to each other, on cards that are there by now. */
export function addConversations(sample: Sample): void {
  addTalk(sample)
  addActivities(sample)
  addReminder(sample)
}
