/*
 * Connects the list of a grid to dragging and turns a finished drag into a move within the
 * attribute group. The new order is kept in `dropped` while the move is being saved. Once that is
 * settled, either way, both grids involved drop it and show their data again.
 */
import { shallowRef, useId, watch, type Ref } from 'vue'
import { areaAround, registerList, type DragOptions, type DragState } from '@/app/common/drag'
import type { Attribute } from '@/services/records'
import type { AttributeGroup } from '../AttributeGroup'

interface Grid {
  attributeGroup: AttributeGroup
  container?: string | null
  standaloneGroup?: boolean
}

interface Owner {
  grid: Grid
  /** Shows the order of the data again. */
  settle: () => void
}

interface Settings {
  /** Holds the widgets. The element around it is the drop zone. */
  list: Readonly<Ref<HTMLElement | null>>
  fields: Ref<Attribute[]>
  isEnabled: () => boolean
}

/**
 * The computed style lists the width of each column, so "300px 300px" has a blank and "600px" has
 * none.
 */
export const hasOneColumn = (list: HTMLElement): boolean =>
  !getComputedStyle(list).gridTemplateColumns.includes(' ')

function drop({ item, source, target, index, startIndex, cancelled }: DragState<Attribute, Owner>): void {
  // The same index in another grid is still a move.
  if (cancelled || !target || (target === source && index === startIndex)) return
  const settle = () => [source, target].forEach(({ owner }) => owner.settle())
  const { attributeGroup, container = null } = target.owner.grid
  // The group of the target may not know a field from another grid, in which case the dragged
  // object itself is passed.
  attributeGroup.move(attributeGroup.get(item) ?? item, container, index).then(settle, settle)
}

function dragOptions(group: string): DragOptions<Attribute, Owner> {
  const options: DragOptions<Attribute, Owner> = {
    group,
    handle: '.field-handle',
    inset: { height: 6 },
    scrolls: areaAround,
    start(drag) {
      drag.placeholder.classList.add('sortable-placeholder')
      drag.placeholder.classList.toggle('is-block', drag.element.matches('.is-block'))
    },
    // Decided anew for the grid under the mouse, since grids may differ in columns.
    over: ({ hovered }) => (options.flow = hasOneColumn(hovered!.container) ? 'column' : 'wrap'),
    stop: drop,
  }
  return options
}

/** Lets the fields of a grid be dragged. Answers the order that a drop left, until it is saved or refused. */
export function useFieldDrag(grid: Grid, { list, fields, isEnabled }: Settings) {
  const dropped = shallowRef<Attribute[]>()
  // A standalone grid gets a group name of its own, so it exchanges no fields with others.
  const group = grid.standaloneGroup ? `fields-${useId()}` : 'fields'

  watch([list, isEnabled], ([container, enabled], _before, onCleanup) => {
    if (!container || !enabled) return
    onCleanup(
      registerList<Attribute, Owner>({
        element: container.parentElement!,
        container,
        owner: { grid, settle: () => (dropped.value = undefined) },
        items: () => dropped.value ?? fields.value,
        apply: (items) => (dropped.value = items),
        options: dragOptions(group),
      }),
    )
  })
  return dropped
}
