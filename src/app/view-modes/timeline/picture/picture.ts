import type { Layout } from '../layout'
import type { Day } from '../../dates/days'
import type { Scale } from '../scale/scale'

export interface PictureLane {
  title: string
  color?: string | null
  layout: Layout
}

/** A timeline as it shows at one moment: all its height, and the width that is in view. */
export interface Picture {
  scale: Scale
  /** How far it is scrolled, and how much of the scale shows, in pixels. */
  left: number
  room: number
  today: Day
  compact: boolean
  lanes: PictureLane[]
}

/** Above the row of dates. */
export const MARGIN = 18

export const COLORS = {
  background: '#f8f8f8',
  separator: '#efefef',
  dayOff: '#f2f2f2',
  today: '#337ab7',
  heading: '#555555',
  edge: '#e2e2e2',
  line: '#dddddd',
  tile: '#ffffff',
  veil: 'rgba(255,255,255,0.7)',
}
