/** The cell of the same column in the row above or below, whatever group that is in. */
function inRowBeside(cell: Element, step: number): Element | undefined {
  const row = cell.parentElement!
  const table = row.closest('.table-view')!
  const rows = [...table.querySelectorAll('.table-view-row')]
  const beside = rows[rows.indexOf(row) + step]
  if (beside) return beside.children[[...row.children].indexOf(cell)]
  // Beyond many folded or empty groups, rows are not drawn yet: they are there for the next press.
  const lists = [...table.querySelectorAll<HTMLElement>('.table-view-rows')].filter(
    (list) => list.offsetHeight,
  )
  lists[lists.indexOf(row.parentElement!) + step]?.scrollIntoView({ block: step > 0 ? 'start' : 'end' })
}

const inRow: Partial<Record<string, (cell: Element) => Element | null | undefined>> = {
  ArrowLeft: (cell) => cell.previousElementSibling,
  ArrowRight: (cell) => cell.nextElementSibling,
  ArrowUp: (cell) => inRowBeside(cell, -1),
  ArrowDown: (cell) => inRowBeside(cell, 1),
  Escape: (cell) => cell.parentElement,
  // Who types on after it writes beside a cell: on the next row, that would be keys for its card.
  Tab: (cell) =>
    cell.nextElementSibling ?? cell.parentElement!.nextElementSibling?.querySelector('.mod-title'),
  'Shift+Tab': (cell) => cell.previousElementSibling,
}

/** Relationships are chosen in a dialog, which nobody wants on the way. */
export function editableBeside(cell: HTMLElement, step: 1 | -1): HTMLElement | undefined {
  const cells = cell.parentElement!.querySelectorAll<HTMLElement>(
    '.mod-title, .mod-field.is-editable:not(.is-relationships)',
  )
  return cells[[...cells].indexOf(cell) + step]
}

export function showCell(cell: Element): void {
  cell.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  if (!cell.matches('.mod-field')) return
  // What scrolls sideways slides under the titles.
  const titles = cell.parentElement!.querySelector('.mod-title')!.getBoundingClientRect()
  const covered = titles.right - cell.getBoundingClientRect().left
  if (covered > 0) cell.closest('.table-view')!.scrollBy({ left: -covered })
}

/** From a row, the right arrow leads into its cells, and all arrows and Tab from cell to cell. Answers whether the key is done with. */
export function moveFocus(from: Element, key: string): boolean {
  const isRow = from.matches('.table-view-row')
  if (isRow ? key !== 'ArrowRight' : !inRow[key]) return false
  const next = (isRow ? from.querySelector('.mod-title') : inRow[key]!(from)) as
    HTMLElement | null | undefined
  next?.focus({ preventScroll: true })
  if (next) showCell(next)
  return !!next || !key.endsWith('Tab')
}
