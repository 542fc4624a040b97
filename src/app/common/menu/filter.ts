import { inject, type ComputedRef, type InjectionKey } from 'vue'
import type { MenuItem } from './items'

/** Whether an item is shown while the panel is filtered by a text, which is trimmed and not empty. */
export function passesFilter({ spec, items }: MenuItem, text: string): boolean {
  if (!spec.filterable) return true
  if (spec.filterPredicate) return spec.filterPredicate(text)
  if (!spec.label || spec.label === '--') return false
  return spec.label.toLowerCase().includes(text.toLowerCase()) || holdsMatch(items, text)
}

/** Lines between entries are always shown, but nobody looks for them. */
export const holdsMatch = (items: MenuItem[] | undefined, text: string): boolean =>
  !!items?.some((item) => item.type !== 'separator' && passesFilter(item, text))

/** The filter of a panel, for the lists and the fields in it. */
export interface MenuFilter {
  isFilterable: ComputedRef<boolean>
  /** The text that items are tested with; empty while the filter is not active. */
  text: ComputedRef<string>
  setText: (text: string) => void
}

export const filterKey: InjectionKey<MenuFilter> = Symbol('menuFilter')
export const useFilter = (): MenuFilter => inject(filterKey)!
