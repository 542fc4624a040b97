/*
 * Holds the cards that answer a view and derives from them, when asked, the groupings, models,
 * group types and groups that go with them. The settings are read from the view once, at
 * construction; `fits` compares them with those of a newer view to tell whether the same instance
 * can serve it. Groupings are made on first use and kept, so whoever drops an instance calls `end`
 * to release their watchers.
 */
import { services, type Services } from '@/app/registry'
import type { Card, GroupBySpec, Project, View } from '@/services/records'
import { isEqual, Matchers } from '@/store'
import type { GroupByGroups } from '../group-by/fetchGroupSeeds'
import type { GroupBy } from '../group-by/GroupBy'
import { makeGroupBy } from '../group-by/makeGroupBy'

export interface ViewContent {
  /** The cards that answer the view; none before a search has found any. */
  store?: Services['cardStore']
  board?: Card | null
  groupByGroups?: GroupByGroups
}

/**
 * Both levels are filled in: a view grouped once gives its own spec and `{ type: 'nothing' }`.
 * `fits` compares just this result, so a setting that the stores depend on has to be part of it.
 */
function settingsOf(view: View) {
  const [first, second] = services.cardsViewsViewUtils.getCleanGroupBySpecsFromView(view)
  const specs = [first, second].map((spec): GroupBySpec => spec ?? { type: 'nothing' })
  return { specs, includeArchived: !!view.include_archived, projectId: view.project_id, filter: view.filter }
}

/**
 * The cards of a view and what they are grouped by. Wrapped views that differ only in
 * mode or options share one, so that folding a column doesn't sort thousands of cards again.
 */
export class ViewStores {
  readonly cards: Services['cardStore']
  private readonly settings
  private made?: GroupBy[]

  constructor(
    view: View,
    readonly content: ViewContent,
  ) {
    this.settings = settingsOf(view)
    // Without a search result the base is a scope that matches no card, so the view stays empty
    // instead of showing the whole card store.
    this.cards = (content.store ?? services.cardStore.scoped(() => false)).scoped({
      is_template: Matchers.isFalsy,
      ...this.archiveFilter,
    })
  }

  fits(view: View, { store, board, groupByGroups }: ViewContent): boolean {
    const { content } = this
    // The content is compared by identity, the settings by value: an equal filter in a new view
    // object still fits, a new store object does not.
    const isSame =
      store === content.store && board === content.board && groupByGroups === content.groupByGroups
    return isSame && isEqual(settingsOf(view), this.settings)
  }

  get project(): Project | null {
    const { projectId } = this.settings
    // An id whose project is not in the store gives null, and the getters below then go by the
    // cards, as for a view without a project.
    return projectId ? services.projectStore.tryGet(projectId) : null
  }

  get groupBys(): GroupBy[] {
    const { specs, includeArchived, filter } = this.settings
    const grouped = { cards: this.cards, includeArchived, project: this.project, filter }
    return (this.made ??= specs.map((spec, index) =>
      makeGroupBy(spec, grouped, this.content.groupByGroups?.[index]),
    ))
  }

  get models(): Services['cardModelStore'] {
    const { project } = this
    const { cardModelStore } = services
    return project ? cardModelStore.scopedByEnabled(project) : cardModelStore.scopedByCards(this.all)
  }

  groupTypes(withAttributes: boolean): Services['cardGroupTypeStore'] {
    const { project } = this
    const { cardGroupTypeStore: types } = services
    return project
      ? types.scopedByEnabled(project, withAttributes)
      : types.scopedByCards(this.all, withAttributes)
  }

  get groups(): Services['cardGroupStore'] {
    const { board } = this.content
    const { cardGroupStore } = services
    const groups = board
      ? cardGroupStore.scopedByAvailableForChildren(board)
      : cardGroupStore.scopedByCards(this.all)
    return groups.scoped(this.archiveFilter)
  }

  end(): void {
    // `made` is unset until `groupBys` is read, and then there is nothing to release.
    for (const groupBy of this.made ?? []) groupBy.removeWatchers()
  }

  private get all(): Card[] {
    return this.cards.query().toArray()
  }

  private get archiveFilter() {
    return this.settings.includeArchived ? {} : { is_archived: Matchers.isFalsy }
  }
}
