import type { CardGroup, CardGroupType } from '@/services/records'
import type { ReprWidget } from './reprWidget'

/** The label that tells in which group a card is. */
export const groupWidget = ({ title, color, icon }: CardGroup, groupType: CardGroupType): ReprWidget => ({
  type: 'label',
  value: title,
  bgcolor: color,
  icon: icon || groupType.icon,
  tooltip: `${title} (${groupType.singular_name ?? groupType.name})`,
})
