import { quietly } from '@/app/common/records/write'
import { Injectable } from '@/app/registry'
import type { FilterScope } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    cardsViewGroupByListGenerator: GroupByListGenerator
  }
}

/** A name by which the cards of a search can be grouped. */
export interface GroupByChoice {
  type: 'name'
  id: string
  /** For each workspace that has the name: the type of its field, or "context". */
  types: string[]
}

export class GroupByListGenerator extends Injectable('customSerializer', 'searchService') {
  async generateFromFilter(filter?: string | null, scopes?: FilterScope[] | null): Promise<GroupByChoice[]> {
    const filter_scopes = this.customSerializer.filterScopesToString(scopes)
    const request = this.searchService.list_group_by_possibilities.prepare({ filter, filter_scopes })
    const found = await quietly<{ name: string; types: string[] }[]>(request.get)
    return found.map(({ name, types }) => ({ type: 'name', id: name, types }))
  }
}
