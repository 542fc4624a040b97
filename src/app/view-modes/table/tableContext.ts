import { inject, provide, type InjectionKey } from 'vue'
import type { Selector } from '@/app/common/selector'
import type { Screen } from '@/app/screen'
import type { Card } from '@/services/records'
import type { CardDragging } from '../groups/useCardDragging'
import type { TableCells } from './rows/TableCells'
import type { TableHost } from './tableHost'

/** What the parts of one table share. */
export interface TableContext {
  screen: Screen
  host: TableHost
  cells: TableCells
  selector: Selector<Card>
  dragging: CardDragging
  viewport: () => HTMLElement
  /** Shows a column in another width, which is kept or given up when its edge is let go. */
  resize: (name: string, width: number) => void
  endResize: (isKept: boolean) => void
}

const key: InjectionKey<TableContext> = Symbol('table')

export const provideTable = (table: TableContext): void => provide(key, table)
export const useTable = (): TableContext => inject(key)!
