/*
 * Puts a view's grouping into words and gathers the helpers for choices of workspaces in one
 * object, so that callers reach labels, filter scopes and query text through the
 * `cardsViewsNavUtils` service.
 */
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { GroupBySpec } from '@/services/records'
import { isNothingSpec } from '../group-by/GroupBy'
import { buildTeamsAndProjectFilterScopes, getSelectedProjectsFromFilterScopes } from './filterScopes'
import * as queryRestriction from './queryRestriction'

declare module '@/app/registry' {
  interface Services {
    cardsViewsNavUtils: typeof cardsViewsNavUtils
  }
}

type Spec = Partial<GroupBySpec> | null | undefined

function nameOf(spec: Spec): string {
  switch (spec?.type) {
    case 'name':
      return String(spec.id)
    case 'attribute':
      // An attribute that the store doesn't have gets an empty name.
      return services.cardModelStore.getAttribute(spec.id)?.name ?? ''
    case 'group_type':
      return services.cardGroupTypeStore.tryGet(spec.id)?.name ?? ''
    case 'projects':
      return _('Workspaces')
    case 'orgs':
      return _('Organizations')
    case 'teams':
      return _('Teams')
    default:
      return _('Nothing')
  }
}

/** Says in words what a view is grouped by, and turns a choice of workspaces into what views store, and back. */
export const cardsViewsNavUtils = {
  // An empty list counts as grouped by nothing too, though its label is an empty text.
  isGroupedByNothing: (specs: readonly Spec[]): boolean => specs.every(isNothingSpec),
  // Specs of the types `orgs` and `teams` give "Organizations and Teams" before translation.
  getGroupByLabelFromSpecs: (specs: readonly Spec[]): string => specs.map(nameOf).join(_(' and ')),
  buildTeamsAndProjectFilterScopes,
  getSelectedProjectsFromFilterScopes,
  ...queryRestriction,
}
