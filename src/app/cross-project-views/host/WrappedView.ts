/*
 * Wraps a view record in an object that answers questions about it: its board, project, mode and
 * options, and for modes with cards also the stores and groupings. The report wrapper reads just
 * the record and the board, while `ViewWithCards` extends it and takes the rest from a
 * `ViewStores`, which several wrapped views can share. The wrapper functions copy the view first,
 * so assigning to a property of the original later leaves the wrapped one as it was. The wrapper
 * for cards also puts the view's properties on the instance itself, so that it can be read like a
 * plain `View`.
 */
import { isDynamic } from '@/app/card-groups/dynamicGroup'
import { services, type Services } from '@/app/registry'
import type { Card, CardGroup, Project, View } from '@/services/records'
import { isEqual } from '@/store'
import type { GroupBy } from '../group-by/GroupBy'
import type { CardsViewModeDescriptor, ModeOptions } from '../modes/cardsViewModes'
import { NamedAttributeGroup } from '../NamedAttributeGroup'
import { ViewStores, type ViewContent } from './ViewStores'

declare module '@/app/registry' {
  interface Services {
    cardsViewsViewWrapper: typeof cardsViewsViewWrapper
    reportViewWrapper: typeof reportViewWrapper
  }
}

type CardStore = Services['cardStore']

/** All that a dashboard needs of its view: its widgets bring their own cards. */
export class WrappedReportView {
  private readonly modeOptions: ModeOptions

  constructor(
    protected readonly record: View,
    private readonly board?: Card | null,
  ) {
    // A copy one level deep; a record without options gives an empty object, so callers can read
    // an option without a check.
    this.modeOptions = { ...record.mode_options }
  }

  getBoard(): Card | undefined {
    return this.board ?? undefined
  }

  getProject(): Project | null {
    const { project_id } = this.record
    return project_id ? services.projectStore.tryGet(project_id) : null
  }

  getModeConfig(): CardsViewModeDescriptor {
    return services.cardsViewsUtils.getViewModeFromView(this.record)
  }

  getModeOptions(): ModeOptions {
    return this.modeOptions
  }
}

class ViewWithCards extends WrappedReportView {
  constructor(
    view: View,
    readonly stores: ViewStores,
  ) {
    super(view, stores.content.board)
  }

  /** All cards that the view shows, or those of them that are in a group. */
  getCardStore(group?: CardGroup): CardStore {
    const { cards } = this.stores
    if (!group) return cards
    // A plain group is matched by its id. A dynamic one brings its own card store, and a card must
    // be in both that store and the view's; if the group has no store, no card matches.
    if (!isDynamic(group)) return cards.scoped({ groups: cards.matchGroup(group.id) })
    const own = group.getCardStore(this.record.include_archived, this.record.include_descendants)
    return cards.scoped((card) => !!own?.match(card))
  }

  getUnscopedCardStore(): CardStore | undefined {
    return this.stores.content.store
  }

  getModelStore(): Services['cardModelStore'] {
    return this.stores.models
  }

  getGroupTypeStore(): Services['cardGroupTypeStore'] {
    return this.stores.groupTypes(false)
  }

  getGroupTypeStoreWithAttributes(): Services['cardGroupTypeStore'] {
    return this.stores.groupTypes(true)
  }

  getGroupStore(): Services['cardGroupStore'] {
    return this.stores.groups
  }

  isGroupable(): boolean {
    return !!this.getModeConfig().groupable
  }

  isGroupableTwice(): boolean {
    return !!this.getModeConfig().groupableTwice
  }

  /** Columns, then swimlanes; none in a mode without groups. */
  getGroupBy(): GroupBy[] | undefined {
    // The mode decides, not the stores: these may hold groupings made for another mode, which must
    // not show in one that can't group.
    return this.isGroupable() ? this.stores.groupBys : undefined
  }

  getFirstGroupBy(): GroupBy | undefined {
    return this.getGroupBy()?.[0]
  }

  getSecondGroupBy(): GroupBy | undefined {
    return this.getGroupBy()?.[1]
  }

  getAvailableDateAttributes(): NamedAttributeGroup[] {
    const fields = this.getModelStore().getAttributesFromModels({ type: 'date' }).toArray()
    const named = (name: string) => fields.filter((field) => field.name === name)
    // Fields named Due, Due and Start give two groups, Due with two fields and Start with one, in
    // the order in which the names first appear.
    return [...new Set(fields.map(({ name }) => name))].map(
      (name) => new NamedAttributeGroup(name, named(name)),
    )
  }

  /** Older views name their date field by its id. */
  getActiveDateAttributes(groups: readonly NamedAttributeGroup[]): NamedAttributeGroup | null {
    // The stored name wins, then a group that holds the stored id, then the first group; null is
    // left for an empty list.
    const { activeDateAttrName, activeDatesAttrId } = this.getModeOptions()
    return (
      groups.find(({ name }) => name === activeDateAttrName) ??
      groups.find((fields) => fields.some(({ id }) => id === activeDatesAttrId)) ??
      groups.at(0) ??
      null
    )
  }

  /**
   * Compares by value. Missing names or a missing `other` count as unequal, while an empty list of
   * names is equal to any `other`.
   */
  propsEquals(names?: keyof View | (keyof View)[], other?: Partial<View> | null): boolean {
    return !!names && !!other && [names].flat().every((name) => isEqual(this.record[name], other[name]))
  }
}

/** A view as it was at one moment, with the cards that answer it. Every change makes a new one. */
export type WrappedView = ViewWithCards & Readonly<View>

/** `stores` are those of an earlier wrapped view, where they still fit. */
export const cardsViewsViewWrapper = (
  view: View,
  content: ViewContent,
  stores = new ViewStores(view, content),
): WrappedView => Object.assign(new ViewWithCards({ ...view }, stores), view)

/**
 * Unlike the wrapper for cards, this one doesn't put the view's properties on the object; only the
 * methods give access to them.
 */
export const reportViewWrapper = (view: View, board?: Card | null): WrappedReportView =>
  new WrappedReportView({ ...view }, board)
