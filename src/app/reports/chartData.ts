import type { Card } from '@/services/records'
import type { ReportWidgetContext } from './kinds/ReportWidgetContext'
import type { ReportWidget } from './widgets'

/** What the server has computed for a widget. */
export interface ChartData<Data = unknown, Options = unknown> {
  /** It is still at work: ask again. */
  processing?: boolean
  /** "table", "value", "progress", "cards", or a kind of chart. */
  type?: string
  data?: Data
  options?: Options
  /** In UTC. */
  updated_at?: string
  error?: boolean
  reason?: string
  /** Where a click on a value leads. */
  url?: string
  filter?: string
  /** On shared pages: the place of the widget that this is for. */
  position?: ReportWidget['position']
  /** Added by the client. */
  cards?: Card[]
  /** Given by the editor whose preview this is. */
  ctx?: ReportWidgetContext
  /** Given by an editor whose own request has failed. */
  reload?: () => void
}
