/*
 * Turns values of the admin tables into text, tooltips and links, using the date formatter and the
 * router from the services.
 */
import { _ } from '@/app/common/translation'
import { toHub } from '@/app/org/orgLinks'
import { services } from '@/app/registry'
import type { Timestamp } from '@/services/records'

type Time = Timestamp | null | undefined

/**
 * A time of 0 reads as "Never" too, like null and undefined.
 */
export const day = (time: Time): string => (time ? services.dateFormatter.format(time, 'll') : _('Never'))

/** How long ago, with the exact time as its tooltip. */
export const timeAgo = {
  format: (time: Time) => (time ? services.dateFormatter.fromNow(time) : _('Never')),
  tooltip: (time: Time) => (time ? services.dateFormatter.format(time, 'YYYY-MM-DD HH:mm:ss') : undefined),
}

/**
 * The cell's own value is ignored; the address comes from the organisation's slug.
 */
export const hubLink = (_value: unknown, org: { slug: string }): string =>
  services.router.resolve(toHub(org)).href
