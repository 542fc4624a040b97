import { inject, type InjectionKey } from 'vue'
import { services } from '@/app/registry'
import type { Card, CardGroupType, Project } from '@/services/records'

/** What a tile asks of the screen around it. */
export interface TileView {
  isCardInActiveProject(card: { project_id?: number }): boolean
  isViewGroupedByGroupType(groupTypeId: number): boolean
  isViewIncludeArchives(): boolean
  /** Learns of cards that a tile's menu makes, so that the view's filter takes them in. */
  refreshFilterAfterCardChange(card: Card): void
}

/** What a cross-project view answers. */
interface WrappedView {
  getProject(): Pick<Project, 'id'> | null | undefined
  getGroupBy(): { getGroupType(): Pick<CardGroupType, 'id'> | null | undefined }[] | null | undefined
  include_archived?: boolean
}

interface CardsView extends Partial<Pick<TileView, 'refreshFilterAfterCardChange'>> {
  readonly wrappedView?: WrappedView | null
}

/** Cross-project views provide themselves under this key; the tiles in them ask there and not at the open board. */
export const cardsViewKey: InjectionKey<CardsView> = Symbol('cardsView')

const boardView: TileView = {
  isCardInActiveProject: ({ project_id }) => services.boardContext.isActiveProject(project_id),
  isViewGroupedByGroupType(id) {
    const { boardContext } = services
    return boardContext.isActive() && boardContext.hasGroupTypeGroupBy({ id }, true) !== -1
  },
  isViewIncludeArchives() {
    const { boardContext } = services
    return boardContext.isActive() && boardContext.areArchivedIncluded()
  },
  refreshFilterAfterCardChange: (card) => services.boardContext.refreshFilterAfterCardChange(card),
}

export function useTileView(): TileView {
  const cardsView = inject(cardsViewKey, null)
  if (!cardsView) return boardView
  return {
    isCardInActiveProject({ project_id }) {
      const project = cardsView.wrappedView?.getProject()
      return !!project && project.id === project_id
    },
    isViewGroupedByGroupType: (id) =>
      !!cardsView.wrappedView?.getGroupBy()?.some((level) => level.getGroupType()?.id === id),
    isViewIncludeArchives: () => !!cardsView.wrappedView?.include_archived,
    refreshFilterAfterCardChange: (card) => cardsView.refreshFilterAfterCardChange?.(card),
  }
}
