import type { View } from '@/services/records'

/**
 * Whose place a view has taken by a move to `index`, as the list shows after it: the nearest one on the side that it
 * came from. The server knows nothing of drafts.
 */
export function passedView(views: readonly View[], startIndex: number, index: number): View | undefined {
  const passed =
    index > startIndex ? views.slice(startIndex, index).reverse() : views.slice(index + 1, startIndex + 1)
  return passed.find(({ _draft }) => !_draft)
}
