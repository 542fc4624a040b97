import type { Dayjs } from 'dayjs'
import { shallowReactive } from 'vue'
import type { FieldOwner } from '@/app/attributes/descriptor'
import { appEvents } from '@/app/common/appEvents'
import { useTabCopy } from '@/app/common/browser/useTabCopy'
import dayjs from '@/app/common/dates/dayjs'
import { mayHaveBeenSent } from '@/app/common/records/sendOnce'
import { live } from '@/app/live'
import type { Id, ProjectLogType } from '@/services/records'
import { session } from '@/store'
import { CardLogAttributeGroup } from './CardLogAttributeGroup'

/** A log that is being written. */
export interface BegunLog {
  type: ProjectLogType
  fields: CardLogAttributeGroup
  values: FieldOwner
  /** The values as the server takes them. */
  data: Record<string, unknown>
  /** Without it, the log has the time at which it is saved. */
  date?: Dayjs
  isSubmitting?: boolean
  /** The first try that may have arrived: its time, and the logs and comments known before it. */
  firstTry?: { known: Id[]; since: number }
}

/** By card. Another tab, or the end of the card view, takes the form away and leaves what was filled in. */
export const begunLogs = shallowReactive(new Map<Id, BegunLog>())

session.onEnd(() => begunLogs.clear())
// Nothing leads to it any more.
for (const deleted of ['cardDeleted', 'cardDeletedByOthers'] as const)
  appEvents.on(deleted, (...[{ id }]) => void begunLogs.delete(id))

export const hasBegun = ({ data, isSubmitting }: BegunLog): boolean =>
  !!isSubmitting || Object.keys(data).length > 0

export function beginLog(card: Id, project: { id: number }, type: ProjectLogType): BegunLog {
  const fields = new CardLogAttributeGroup(project, type)
  const log = shallowReactive<BegunLog>({ type, fields, values: { attributes: [] }, data: {} })
  begunLogs.set(card, log)
  return log
}

/** Takes the log of a card through a reload. */
export function keepBegunLog(card: Id, project: { id: number }): void {
  const reloaded = useTabCopy(`log-${card}`, () => {
    const log = begunLogs.get(card)
    if (!log || !hasBegun(log)) return undefined
    const { type, fields, values, data, date, firstTry } = log
    return { type, fields: live(fields).toArray(), deleted: fields.deleted, values, data, date, firstTry }
  })
  if (!reloaded || begunLogs.has(card)) return
  const { type, fields, deleted, values, data, date, firstTry } = reloaded
  const log = beginLog(card, project, type)
  log.fields.splice(0, log.fields.length, ...fields)
  log.fields.deleted = deleted
  Object.assign(log, { values, data, date: date && dayjs(date), firstTry })
  if (firstTry) mayHaveBeenSent(log, firstTry)
}
