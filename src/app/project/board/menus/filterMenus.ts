/*
 * Builds the filter menu of the open board: ready-made filter terms first, then, below a
 * separator, two checkboxes that widen the set of cards. A chosen term goes to the board context,
 * whose query is read at the moment of the click, so that terms pile up in one query text. The
 * checkboxes likewise read and toggle state that the board context holds; no filter state is kept
 * here.
 */
import { resetting } from '@/app/card/menus/commonFilters'
import { combinedWatch, type MenuItemSpec, type MenuSpec, type MenuWatch } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'

declare module '@/app/registry' {
  interface Services {
    boardFilterMenuCommonItems: BoardFilterMenuCommonItems
    boardFilterMenuFactory: BoardFilterMenuFactory
  }
}

/** Which cards the board shows at all. */
export class BoardFilterMenuCommonItems extends Injectable('boardContext') {
  get(): MenuItemSpec[] {
    const { boardContext } = this
    return [
      {
        label: _('Include all descendants'),
        checkbox: true,
        value: () => boardContext.areAllDescendantsIncluded(),
        toggle: () => boardContext.toggleIncludeAllDescendants(),
      },
      {
        label: _('Include archive cards'),
        checkbox: true,
        value: () => boardContext.areArchivedIncluded(),
        toggle: () => boardContext.toggleIncludeArchived(),
      },
    ]
  }
}

/** Ready-made filters, each of which is added to what the open board is filtered by. */
export class BoardFilterMenuFactory extends Injectable(
  'boardContext',
  'boardFilterMenuCommonItems',
  'cardFilterMenuFactory',
  'cardGroupStore',
  'cardGroupTypeStore',
  'cardModelStore',
) {
  get() {
    return { config: () => () => this.getItems(), options: { watch: this.watch() } } satisfies MenuSpec
  }

  getItems(): MenuItemSpec[] {
    return [...this.getSnippets(), '--', ...this.boardFilterMenuCommonItems.get()]
  }

  getSnippets(): MenuItemSpec[] {
    const { boardContext, cardFilterMenuFactory } = this
    const append = (term: string) => boardContext.filter(`${boardContext.getSearch().query} ${term}`.trim())
    return cardFilterMenuFactory
      .getItems(boardContext.getProject(), boardContext.getBoard(), append)
      .map(resetting)
  }

  watch(): MenuWatch {
    return combinedWatch(this.cardModelStore, this.cardGroupTypeStore, this.cardGroupStore)
  }
}
