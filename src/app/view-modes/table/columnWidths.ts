/** In pixels, by the names of the columns. They are stored as they were dragged. */
export type StoredWidths = Record<string, number>

export const TITLE = '__title__'
const REFERENCE = 50
const LEAST = 100
/** What the frames of groups add to the width of their rows. */
const FRAMES = 21

export function widthOf(stored: StoredWidths | undefined, name: string): number {
  const width = stored && Object.hasOwn(stored, name) && Number(stored[name])
  if (width) return Math.max(width, LEAST)
  return name === TITLE ? 350 : 150
}

/** The sizes of a table, as lengths for its styles. Titles stay in sight, so they never take all of it. */
export function tableSizes(stored: StoredWidths | undefined, names: readonly string[], isBoxed: boolean) {
  const title = `min(${widthOf(stored, TITLE)}px, var(--title-most))`
  const fields = names.map((name) => widthOf(stored, name))
  const others = fields.reduce((sum, width) => sum + width, REFERENCE + (isBoxed ? FRAMES : 0))
  return {
    title,
    fields,
    tracks: [`${REFERENCE}px`, title, ...fields.map((width) => `${width}px`)].join(' '),
    width: `calc(${others}px + ${title})`,
  }
}

export type TableSizes = ReturnType<typeof tableSizes>
