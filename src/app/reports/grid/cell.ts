export const columns = 12

/** In columns and rows of the grid, from 0. */
export interface ReportWidgetPosition {
  x: number
  y: number
  width: number
  height: number
}

/** As older dashboards keep it: on a grid of 30 by 20, from 1. */
export interface LegacyPosition {
  left: number
  top: number
  width: number
  height: number
}

export interface PositionChange {
  id: string
  position: ReportWidgetPosition
}

/** Without a column and a row, it goes where it fits. */
export interface Cell {
  x?: number
  y?: number
  w: number
  h: number
}

export function cellOf(position?: ReportWidgetPosition | LegacyPosition | null): Cell {
  if (!position) return { w: 6, h: 5 }
  const { width, height } = position
  if (!('left' in position)) return { x: position.x, y: position.y, w: width, h: height }
  const across = (units: number) => Math.floor((units * columns) / 30)
  const down = (units: number) => Math.floor((units * 11) / 20)
  return {
    x: Math.max(across(position.left - 1), 0),
    y: Math.max(down(position.top - 1), 0),
    w: across(width) || 1,
    h: down(height) || 1,
  }
}

/** As one reads them; those without a place last. */
export const inReadingOrder = (a: Cell, b: Cell): number =>
  (a.y ?? Infinity) - (b.y ?? Infinity) || (a.x ?? 0) - (b.x ?? 0)
