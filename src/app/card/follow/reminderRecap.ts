import dayjs from '@/app/common/dates/dayjs'
import { enumerate } from '@/app/common/text/enumerate'
import { _ } from '@/app/common/translation'
import type { CardReminder, FieldValue } from '@/services/records'

const targetLabels = () =>
  new Map([
    ['creator', _('me')],
    ['subscribers', _('card subscribers')],
    ['members', _('selected members in fields')],
    ['project_members', _('all workspace members')],
  ])

function dateRecap({ reminding_date }: CardReminder, { name, value }: FieldValue): string | undefined {
  const { end } = value as { end?: string | null }
  if (!end) return
  // A day without a time begins at local midnight.
  const due = end.includes(':') ? dayjs.utc(end) : dayjs(end)
  const date = dayjs.utc(reminding_date)
  const values = { diff: date.to(due, true), attr_name: name }
  return date.isAfter(due) ? _('{diff} after {attr_name}', values) : _('{diff} before {attr_name}', values)
}

/** Whom a reminder is for, and how it stands to the date field that it is tied to. */
export function reminderRecap(reminder: CardReminder, field?: FieldValue): string {
  const labels = targetLabels()
  const targets = [reminder.targets]
    .flat()
    .reverse()
    .filter((target) => target !== 'creator' || reminder.user_target === 'creator')
    .flatMap((target) => labels.get(target) ?? [])
  const whom = _('For {targets}', { targets: enumerate(targets) })
  const when = field && dateRecap(reminder, field)
  return when ? `${whom} - ${when}` : whom
}
