import type { Dayjs } from 'dayjs'
import { shallowReactive } from 'vue'
import type { FieldOwner } from '@/app/attributes/descriptor'
import type { Id, ProjectLogType } from '@/services/records'
import { session } from '@/store'
import type { CardLogAttributeGroup } from './CardLogAttributeGroup'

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
}

/** By card. Another tab, or the end of the card view, takes the form away and leaves what was filled in. */
export const begunLogs = shallowReactive(new Map<Id, BegunLog>())

session.onEnd(() => begunLogs.clear())
