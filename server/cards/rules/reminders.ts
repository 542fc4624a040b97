/*
 * Shifts a card's reminders by as much as the date they hang on has moved, or deletes them when no
 * date is left.
 */
import { db, utcText, type StoredCard } from '../../db.ts'
import { readMoment } from '../../vql/values.ts'

/** Reminders tied to a date move along with it, and end when it is cleared. */
export function moveReminders(
  card: StoredCard,
  fieldId: number,
  values: [before: unknown, after: unknown],
): void {
  const tied = db.reminders.where(
    (reminder) => reminder.card_id === card.id && reminder.attribute_id === fieldId,
  )
  const [from, to] = values.map((value) => {
    // A value that is not plain text counts by its `end`.
    const end = typeof value === 'string' ? value : (value as { end?: string } | null | undefined)?.end
    return readMoment(end)
  })
  for (const reminder of tied) {
    if (!to) db.reminders.delete(reminder.id)
    else if (from && reminder.reminding_date) {
      // From the 10th to the 13th is three days, so a reminder on the 9th goes to the 12th.
      const date = readMoment(reminder.reminding_date)!.time + to.time - from.time
      reminder.reminding_date = utcText(date / 1000)
    }
  }
}
