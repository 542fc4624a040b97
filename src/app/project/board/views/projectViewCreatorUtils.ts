/*
 * Picks a grouping for a new view from what the open workspace offers. Candidates are sorted with
 * `byName` and the first one wins; `null` means that nothing fits.
 */
import { byName } from '@/app/common/byName'
import { Injectable } from '@/app/registry'
import type { GroupBySpec } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    projectViewCreatorUtils: ProjectViewCreatorUtils
  }
}

/**
 * `toSorted` works on a copy, so the list passed in keeps its order; an empty one gives
 * `undefined`.
 */
const firstByName = <T extends { name: string }>(list: readonly T[]): T | undefined =>
  list.toSorted(byName)[0]

export class ProjectViewCreatorUtils extends Injectable('boardContext') {
  /** A context of the open workspace, else a field; with `fieldType`, only a field of that type. */
  findBestGroupBy(fieldType?: string): GroupBySpec[] | null {
    const { boardContext } = this
    // With a `fieldType` this is `false`, and the search goes straight to the fields.
    const context = !fieldType && firstByName(boardContext.getGroupTypeStore().query().toArray())
    if (context) return [{ type: 'group_type', id: context.id }]
    const fields = boardContext
      .getModelStore()
      .getGroupableAttributes(({ type }) => !fieldType || type === fieldType)
    const field = firstByName(fields.toArray())
    return field ? [{ type: 'attribute', id: field.id }] : null
  }
}
