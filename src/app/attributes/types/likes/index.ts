import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { FieldValue } from '@/services/records'
import type { AttributeTypeDescriptor } from '../../descriptor'
import { cmp } from '../../values'

export interface Likes {
  total: number
  /** Likes less dislikes. */
  points: number
  likes: { id?: unknown }[]
  dislikes: { id?: unknown }[]
}

const pointsOf = (entry?: FieldValue): number => (entry?.value as Likes | null | undefined)?.points ?? 0

export const attributeTypeLikes: AttributeTypeDescriptor<'likes'> = {
  name: 'likes',
  get title() {
    return _('Like/dislike button')
  },
  get description() {
    return _('A button where members choose between like or dislike')
  },
  icon: 'thumbs-up',
  availableFor: ['card'],
  sortable: true,
  notConvertible: true,
  // It would take everybody's votes. One's own is withdrawn by the button that gave it.
  widgetOptions: { clearable: false },
  widgetDirective: () => import('./AttributeTypeLikes.vue'),
  getReprWidgets(_object, entry, { name }) {
    const { total, points } = entry?.value as Likes
    if (!total) return []
    const icon = points >= 0 ? 'thumbs-up' : 'thumbs-down'
    return [{ type: 'counter', icon, value: points, aggregate: 'likes', tooltip: name }]
  },
  /** A vote is a number. Until the server has counted, it stands alone. */
  formatLocalValue(value): Likes {
    const vote = value as number
    const voters = [services.currentUser.embed()]
    return {
      total: Math.abs(vote),
      points: vote,
      likes: vote > 0 ? voters : [],
      dislikes: vote < 0 ? voters : [],
    }
  },
  /** The most liked first. */
  compare: (_a, a, _b, b) => cmp(pointsOf(b), pointsOf(a)),
}
