import type { MenuSpec } from '@/app/common/menu'
import { services } from '@/app/registry'
import type { Card, CardGroupType, Id } from '@/services/records'

/** What tiles use of modules that build on this one. */
interface Neighbours {
  boardContext: {
    isActive(): boolean
    isActiveProject(projectId: number): boolean
    areArchivedIncluded(): boolean
    /** The level that groups by the type, directly or through a field; -1 for none. */
    hasGroupTypeGroupBy(groupType: Pick<CardGroupType, 'id'>, orThroughField?: boolean): number | boolean
  }
  cardActionsMenuFactory: { get(card: Card, options: object): MenuSpec }
  statesMenuFactory: { get(card: Card, options: { withGroupStates: boolean; filters: Id }): MenuSpec }
}

export const neighbours = services as unknown as Neighbours
