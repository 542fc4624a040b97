import { shallowRef, type CSSProperties, type Ref } from 'vue'
import { hasOneColumn } from './useFieldDrag'

interface InsertPlace {
  /** Of the new field among the others. */
  position: number
  isVertical: boolean
  style: CSSProperties
}

/** The gap behind the field under the mouse, where a button offers to put a new one. */
export function useInsertPlace(list: Readonly<Ref<HTMLElement | null>>, isAlwaysBelow: () => boolean) {
  const place = shallowRef<InsertPlace>()

  /** A menu of the grid is open, or a field is being dragged. */
  const isHeld = () =>
    !!list.value?.parentElement?.querySelector(
      ':is(.field-options, .field-insert button)[aria-expanded="true"], .drag-placeholder',
    )

  /** In the gaps it stays with the last field, so that the mouse can reach it. */
  function follow({ target, pointerType }: PointerEvent): void {
    const widget = (target as Element).closest<HTMLElement>('.attribute-widget')
    if (pointerType !== 'mouse' || !widget || widget.parentElement !== list.value || isHeld()) return
    const { offsetLeft: left, offsetTop: top, offsetWidth: width, offsetHeight: height } = widget
    const isVertical = !isAlwaysBelow() && !widget.matches('.is-block') && !hasOneColumn(list.value!)
    place.value = {
      position: [...list.value!.children].indexOf(widget) + 1,
      isVertical,
      style: isVertical
        ? { left: `${left + width}px`, top: `${top}px`, height: `${height}px` }
        : { left: `${left}px`, top: `${top + height}px`, width: `${width}px` },
    }
  }

  function leave(): void {
    if (!isHeld()) place.value = undefined
  }

  return { place, follow, leave }
}
