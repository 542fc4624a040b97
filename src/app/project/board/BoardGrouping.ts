import { escaped, escapeHtml, TrustedHtml } from '@/app/common/safe'
import { _trust } from '@/app/common/translation'
import { Injectable, type Services } from '@/app/registry'
import type { Attribute, CardGroup, CardGroupType, Id } from '@/services/records'
import { BoardGroupBy, nothingAttribute, type BoardSpec as Spec } from './BoardGroupBy'

type Position = 'first' | 'second'

const capitalized = (text: string) => text.charAt(0).toUpperCase() + text.slice(1)

/** What the cards of the open board are grouped by: columns first, then swimlanes. */
export class BoardGrouping extends Injectable('boardContext', 'cardGroupTypeStore') {
  /** The group types of the workspace; with `withAttribute` also those that hold the choices of a field. */
  getGroupTypeStore(withAttribute?: boolean): Services['cardGroupTypeStore'] {
    return this.cardGroupTypeStore.scopedByEnabled(this.boardContext.getProject(), withAttribute)
  }

  getGroupableAttribute(id: Id): Attribute | typeof nothingAttribute | undefined {
    if (id === nothingAttribute.id) return nothingAttribute
    return this.boardContext
      .getModelStore()
      .getGroupableAttributes((field) => field.id === id)
      .at(0)
  }

  isGroupUsedInActiveBoard({ type_id, parent_id }: Pick<CardGroup, 'type_id' | 'parent_id'>): boolean {
    const type = this.cardGroupTypeStore.tryGet(type_id)
    if (!type?.used_by.includes(this.boardContext.getProject().id)) return false
    return type.scope !== 'card' || parent_id === this.boardContext.getBoard().id
  }

  /** Both positions at once. A missing one groups by nothing. */
  setGroupBy(specs: Spec | readonly Spec[]): void {
    if (!this.boardContext.isActive()) return
    const scope = this.boardContext.top()
    for (const position of scope.groupBy ?? []) position.removeWatchers()
    const [first, second] = [specs].flat<(Spec | readonly Spec[])[]>()
    const [columns, lanes] = [new BoardGroupBy(first, scope), new BoardGroupBy(second, scope)]
    // What is gone leaves its place to a context that the other may have already. Cards would stand in a diagonal.
    const isTwice =
      !!lanes.groupType && lanes.groupType === columns.groupType && !(columns.isAsWanted && lanes.isAsWanted)
    scope.groupBy = [
      columns,
      isTwice ? new BoardGroupBy({ type: 'nothing', inPlaceOf: lanes.wanted }, scope) : lanes,
    ]
    this.boardContext.updateDraftView()
  }

  setOneGroupBy(position: Position, spec: Spec): void {
    const specs: Spec[] = BoardGroupBy.getSpecs(this.getGroupBy()) ?? []
    this.setGroupBy(position === 'second' ? [specs[0], spec] : [spec, specs[1]])
  }

  setFirstGroupBy(spec: Spec): void {
    this.setOneGroupBy('first', spec)
  }

  setSecondGroupBy(spec: Spec): void {
    this.setOneGroupBy('second', spec)
  }

  getGroupBy(): [BoardGroupBy, BoardGroupBy] | null {
    return this.boardContext.top().groupBy
  }

  getFirstGroupBy(): BoardGroupBy | undefined {
    return this.getGroupBy()?.[0]
  }

  getSecondGroupBy(): BoardGroupBy | undefined {
    return this.getGroupBy()?.[1]
  }

  /** Whether a position groups by a field; for a given field, the index of that position, or -1. */
  hasAttributeGroupBy(): boolean
  hasAttributeGroupBy(field: { id: Id }): number
  hasAttributeGroupBy(field?: { id: Id }): boolean | number {
    const index = this.positions.findIndex((position) => position.isAttribute(field))
    return field ? index : index >= 0
  }

  /** The same for group types. */
  hasGroupTypeGroupBy(groupType?: null, orGroupTypeAttribute?: boolean): boolean
  hasGroupTypeGroupBy(groupType: Pick<CardGroupType, 'id'>, orGroupTypeAttribute?: boolean): number
  hasGroupTypeGroupBy(
    groupType?: Pick<CardGroupType, 'id'> | null,
    orGroupTypeAttribute?: boolean,
  ): boolean | number {
    const index = this.positions.findIndex((position) =>
      position.isGroupType(groupType, orGroupTypeAttribute),
    )
    return groupType ? index : index >= 0
  }

  /** "**Stages** and **Teams**" */
  getGroupByName(): TrustedHtml {
    const [first, second] = this.positions.map((position) => capitalized(position.getName(true)))
    if (this.getSecondGroupBy()?.isNothing() !== false || !this.boardContext.top().viewMode?.groupableTwice) {
      return new TrustedHtml(`<strong>${escapeHtml(first)}</strong>`)
    }
    const names = escaped({ firstGroupBy: first, secondGroupBy: second })
    return _trust('<strong>{firstGroupBy}</strong> and <strong>{secondGroupBy}</strong>', names)
  }

  isGroupedByNothing(): boolean {
    return this.positions.every((position) => position.isNothing())
  }

  getGroupByGroupTypeIds(): number[] {
    return this.positions.flatMap((position) => position.getGroupType(true)?.id ?? [])
  }

  private get positions(): BoardGroupBy[] {
    return this.getGroupBy() ?? []
  }
}
