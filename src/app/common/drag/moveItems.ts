import type { MenuItemSpec } from '../menu'
import { _ } from '../translation'

interface SortedList<Item> {
  axis: 'x' | 'y'
  items: () => readonly Item[]
  apply: (items: Item[]) => void
}

/** For the menu of something that can be dragged: moves it by keyboard, one place at a time. */
export function moveItems<Item>(item: Item, { axis, items, apply }: SortedList<Item>): MenuItemSpec[] {
  const step = (label: string, by: -1 | 1): MenuItemSpec => {
    const place = () => items().indexOf(item) + by
    return {
      label,
      disabled: () => !(place() in items()),
      noCloseAfterAction: true,
      action: () =>
        apply(
          items()
            .filter((other) => other !== item)
            .toSpliced(place(), 0, item),
        ),
    }
  }
  return axis === 'x'
    ? [step(_('Move left'), -1), step(_('Move right'), 1)]
    : [step(_('Move up'), -1), step(_('Move down'), 1)]
}
