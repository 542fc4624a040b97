import { inject, type InjectionKey } from 'vue'
import type { Card, CardGroupType, Project } from '@/services/records'
import { neighbours } from './neighbours'

/** What a tile asks of the screen around it. */
export interface TileView {
  isCardInActiveProject(card: Pick<Card, 'project_id'>): boolean
  isViewGroupedByGroupType(groupTypeId: number): boolean
  isViewIncludeArchives(): boolean
}

/** What a cross-project view answers. */
interface WrappedView {
  getProject(): Pick<Project, 'id'> | null | undefined
  getGroupBy(): { getGroupType(): Pick<CardGroupType, 'id'> | null | undefined }[] | null | undefined
  include_archived?: boolean
}

/** Cross-project views provide themselves under this key; the tiles in them ask there and not at the open board. */
export const cardsViewKey: InjectionKey<{ readonly wrappedView?: WrappedView | null }> = Symbol('cardsView')

const boardView: TileView = {
  isCardInActiveProject: ({ project_id }) => neighbours.boardContext.isActiveProject(project_id),
  isViewGroupedByGroupType(id) {
    const { boardContext } = neighbours
    return boardContext.isActive() && boardContext.hasGroupTypeGroupBy({ id }, true) !== -1
  },
  isViewIncludeArchives() {
    const { boardContext } = neighbours
    return boardContext.isActive() && boardContext.areArchivedIncluded()
  },
}

export function useTileView(): TileView {
  const cardsView = inject(cardsViewKey, null)
  if (!cardsView) return boardView
  return {
    isCardInActiveProject: ({ project_id }) => cardsView.wrappedView?.getProject()?.id === project_id,
    isViewGroupedByGroupType: (id) =>
      !!cardsView.wrappedView?.getGroupBy()?.some((level) => level.getGroupType()?.id === id),
    isViewIncludeArchives: () => !!cardsView.wrappedView?.include_archived,
  }
}
