import { screenSize } from '@/app/common/browser/screenSize'
import type { ScrollArea } from '@/app/common/drag'
import type { EdgeScrolling } from '@/app/view-modes/cardEditing'

/** A board as it scrolls while something is carried to its edges. */
export function boardArea({ viewport, edges, turnPage }: EdgeScrolling): ScrollArea {
  const isPhone = screenSize.isXS()
  const [x, y] = [edges.x, edges.y].map((edge) => edge?.[isPhone ? 1 : 0])
  return { element: viewport(), x, y, step: isPhone ? turnPage : undefined }
}
