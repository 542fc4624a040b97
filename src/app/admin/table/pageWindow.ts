const edge = 4

/** The page numbers to offer: nine at most, around the current one. */
export function pageWindow(page: number, pageCount: number): number[] {
  const first = Math.max(1, Math.min(page - edge, pageCount - 2 * edge))
  return Array.from({ length: Math.min(pageCount, 2 * edge + 1) }, (_, index) => first + index)
}
