import type { DateRange } from '@/app/common/dates/specialDateRanges'
import type { MenuItemSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import { rootScreen } from '@/app/screen'
import type { Card } from '@/services/records'

declare module '@/app/screen' {
  interface ScreenEvents {
    /** To the timeline, from its part of the top bar. */
    timelineSetActiveDateRange: [range: DateRange]
    timelineDownloadImage: [name: string | null | undefined]
  }
}

/** The end of every timeline's menu. `name` is that of the picture; only a board has a feed. */
export const timelineActionItems = (name: string | null | undefined, board?: Card): MenuItemSpec[] => [
  { label: '--' },
  {
    label: _('Download as image'),
    icon: 'download',
    action: () => rootScreen.broadcast('timelineDownloadImage', name),
  },
  {
    label: _('iCalendar feed'),
    icon: 'link',
    offline: false,
    enabled: () => !!board,
    action: () => void services.cardICalendarModal.open(board!),
  },
  { label: _('Maximize all cards'), action: () => rootScreen.broadcast('maximizeAllCards') },
  { label: _('Minimize all cards'), action: () => rootScreen.broadcast('minimizeAllCards') },
]
