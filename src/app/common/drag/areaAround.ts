import { scrollAreaOf } from '../browser/scrollAreaOf'
import type { ScrollArea } from './EdgeScroller'
import type { DragState } from './types'

/** What scrolls around the list below the pointer, by its top and bottom. */
export function areaAround<Item, Owner>({ hovered, source }: DragState<Item, Owner>): ScrollArea[] {
  const element = scrollAreaOf((hovered ?? source).container)
  return element ? [{ element, y: 50 }] : []
}
