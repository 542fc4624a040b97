import { inject, type InjectionKey } from 'vue'
import type { BarGestures } from './bars/useBarGestures'
import type { TimeScale } from './scale/useTimeScale'
import type { TimelineCards } from './useTimelineCards'

/** Bars and side tiles remember under this key whose sub-cards show. */
export const TOGGLE_KEY = 'project-timeline-card'

/** Pixels. The styles get them from here. */
export const SIZES = { side: 300, dates: 50, header: 40, gap: 12 }

/** What the parts of a timeline share. */
export interface TimelineContext {
  time: TimeScale
  cards: TimelineCards
  gestures: BarGestures
  scroller: () => HTMLElement
  isCompact: () => boolean
}

export const timelineKey: InjectionKey<TimelineContext> = Symbol('timeline')
export const useTimeline = (): TimelineContext => inject(timelineKey)!
