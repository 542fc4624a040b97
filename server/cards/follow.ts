/*
 * Lets users follow a card and set reminders on it. Subscriptions belong to the asking user alone
 * and need no right beyond finding the card, whereas creating or deleting a reminder needs the
 * right to manage reminders in the card's project. Reminders leave through answerTo(), which takes
 * out the user_id and works out user_target for whoever reads.
 */
import type { CardReminder } from '../../src/services/records.ts'
import { db } from '../db.ts'
import { badRequest, Refusal } from '../refusal.ts'
import { demand } from '../rights.ts'
import { openRoute, route } from '../routes.ts'
import { readMoment } from '../vql/values.ts'
import { cardOf } from './access.ts'
import { projectOf } from './rules/tree.ts'

route('cards.get_subscription', 'GET', (call) => {
  const card = cardOf(call)
  const held = db.cardSubscriptions.first(
    ({ user_id, card_id }) => user_id === call.user.id && card_id === card.id,
  )
  if (!held) throw new Refusal(404, 'You do not follow this card')
  return { card_id: card.id, send_emails: held.send_emails }
})

route('cards.subscribe', 'POST', (call) => {
  const card = cardOf(call)
  const mine = { user_id: call.user.id, card_id: card.id }
  // An older subscription is replaced, so following twice leaves one entry, and e-mails are on
  // again afterwards.
  db.cardSubscriptions.deleteWhere(({ user_id, card_id }) => user_id === mine.user_id && card_id === card.id)
  const { card_id, send_emails } = db.cardSubscriptions.insert({ ...mine, send_emails: true })
  return { card_id, send_emails }
})

route('cards.unsubscribe', 'DELETE', (call) => {
  const card = cardOf(call)
  // Not following the card is no error; then nothing is deleted.
  db.cardSubscriptions.deleteWhere(({ user_id, card_id }) => user_id === call.user.id && card_id === card.id)
})

/** "creator" is one particular person, who is told so. */
const answerTo =
  (reader?: { id: number } | null) =>
  ({ user_id, ...reminder }: CardReminder & { user_id: number }): CardReminder => ({
    ...reminder,
    user_target: user_id === reader?.id && reminder.targets.includes('creator') ? 'creator' : null,
  })

openRoute('cards.list_reminders', 'GET', (call) => {
  const card = cardOf(call)
  // Without a signed-in reader no user_id can match, so user_target is null throughout.
  return db.reminders.where(({ card_id }) => card_id === card.id).map(answerTo(call.user))
})

const targets = ['creator', 'subscribers', 'members', 'project_members']

route('card_reminders.create_reminder', 'POST', (call) => {
  const card = cardOf(call)
  demand(call.user, projectOf(card), 'project', 'MANAGE_REMINDERS')
  const date = call.text('reminding_date')
  // The moment is read only to refuse what is not one; the text is stored as it was sent.
  if (!readMoment(date)) throw badRequest('Say when to remind')
  // One target or a list will do: "creator" becomes ["creator"], and a list stays as it is. A
  // missing value becomes [undefined] and is refused below, as is an empty list.
  const named = [call.value('targets')].flat() as string[]
  if (!named.length || named.some((target) => !targets.includes(target)))
    throw badRequest('Say whom to remind')
  // user_target is stored as null because it depends on the reader; answerTo() fills it in for
  // each answer.
  return answerTo(call.user)(
    db.reminders.insert({
      user_id: call.user.id,
      card_id: card.id,
      targets: named,
      reminding_date: date,
      attribute_id: call.optionalNumber('attribute_id'),
      user_target: null,
    }),
  )
})

route('card_reminders.delete_reminder', 'DELETE', (call) => {
  const card = cardOf(call)
  demand(call.user, projectOf(card), 'project', 'MANAGE_REMINDERS')
  const reminder = db.reminders.need(call.number('reminder_id'))
  // The right was checked for the project of the card named, so a reminder of another card must
  // not be deleted through it.
  if (reminder.card_id !== card.id) throw new Refusal(404, 'There is no such reminder')
  db.reminders.delete(reminder.id)
})
