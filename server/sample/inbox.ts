/*
 * Fills Ada's inbox by recording events on existing cards. Three of them are each followed by
 * notifyOfLast, which gives Ada an unread notification, while the JOIN on the brand board relies
 * on her subscription to that board alone. The cards are looked up by title, so they must exist
 * before this runs.
 */
import { cardRef } from '../cards/rules/journal.ts'
import { topCardOf } from '../cards/rules/tree.ts'
import { db } from '../db.ts'
import { comment, happened } from './cardsTools.ts'
import { cardNamed } from './conversations.ts'
import type { Sample } from './index.ts'

/**
 * Ages are given in days, so minutes(140) is 140 / 1440, or about 0.097.
 */
const minutes = (count: number) => count / (24 * 60)

/** What has happened since Ada last looked. The rest of her inbox is what the cards that she follows have been through. */
export function addInbox({ people: { ada, ben, chiara }, projects: { brand } }: Sample): void {
  const board = topCardOf(brand)
  db.cardSubscriptions.insert({ user_id: ada.id, card_id: board.id, send_emails: false })
  happened(board, chiara, 0.6, { verb: 'JOIN', message: '{actor} joined {object}', object: brand.title })

  // Takes whatever entry stands last in the stream, so it must directly follow the event it is
  // meant for.
  const notifyOfLast = () =>
    db.notifications.insert({ user_id: ada.id, activity_id: db.stream.all().at(-1)!.id, is_read: false })

  comment(cardNamed('Slow train'), ben, minutes(140), 'One tone lower, and I can sing it. Thursday at eight?')
  notifyOfLast()

  const colours = cardNamed('Colours that printers can keep')
  const field = brand.attributes.find(({ name }) => name === 'TEAM')!
  happened(colours, chiara, minutes(55), {
    verb: 'UPDATE',
    message: '{actor} updated {object} on {target}',
    object: { type: 'Attribute', id: field.id, value: field.name },
    target: cardRef(colours),
  })
  notifyOfLast()

  const logo = cardNamed('A logo that works at 16 pixels')
  comment(
    logo,
    chiara,
    minutes(12),
    'Two are left: the **ring** and the **lamp**. At 16 pixels the lamp is a mushroom. @ada may I drop it?',
  )
  notifyOfLast()
}
