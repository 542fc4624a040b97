import { smoothly } from '@/app/common/browser/lessMotion'
import type { EdgeScrolling } from '../cardEditing'
import type { ColumnLayout } from '../groups/columnLayout'

/** Where one column fills the screen, the edge brings the next one and then waits for the user to see it. */
function pageTurner(viewport: () => HTMLElement): EdgeScrolling['turnPage'] {
  let turnsAgainAt = 0
  return ({ x }) => {
    const now = performance.now()
    if (!x || now < turnsAgainAt) return
    turnsAgainAt = now + 1000
    const widths = [...viewport().querySelectorAll<HTMLElement>('.kanban-column')].map(
      (one) => one.offsetWidth,
    )
    viewport().scrollBy({ left: Math.sign(x) * Math.max(0, ...widths), behavior: smoothly() })
  }
}

export function kanbanLayout(viewport: () => HTMLElement): ColumnLayout {
  const turnPage = pageTurner(viewport)
  return {
    kind: 'column',
    className: 'kanban-column',
    prefix: 'groups',
    cardList: {},
    cardDrag: { viewport, edges: { x: [60, 30], y: [40, 25] }, turnPage, scrollsLists: true },
    groupDrag: { viewport, edges: { x: [60, 30] }, turnPage, flow: 'row', axis: 'x' },
  }
}
