import { computed } from 'vue'
import { isDynamic } from '@/app/card-groups/dynamicGroup'
import { _ } from '@/app/common/translation'
import { live } from '@/app/live'
import { services, type Services } from '@/app/registry'
import type { Attribute, CardGroupType, CardModel, FieldValue, GroupBySpec, Id } from '@/services/records'
import { isEqual, type Filters, type Off } from '@/store'
import type { BoardScope } from './boardScope'

export const nothingAttribute = {
  id: 'nothing',
  get name() {
    return _('Nothing')
  },
}

export type BoardGroupBySpec = GroupBySpec & { type: 'nothing' | 'group_type' | 'attribute' }

type Spec = Partial<GroupBySpec> | null | undefined
/** A stand-in names what it takes the place of, which may come back. */
export type BoardSpec = (Partial<GroupBySpec> & { inPlaceOf?: Spec }) | null | undefined
type CardStore = Services['cardStore']
type GroupStore = Services['cardGroupStore']

const isNumber = (id: Id | undefined): id is number => typeof id === 'number' && id >= 0

/** One of the two things that an open board groups its cards by: a group type, a field, or nothing. */
export class BoardGroupBy {
  readonly spec: BoardGroupBySpec
  readonly type: BoardGroupBySpec['type']
  /** What the view asks for, also when that is not to be had. */
  readonly wanted: Spec
  /** Also the one whose groups are the choices of a field. */
  readonly groupType: CardGroupType | null
  readonly attribute: Attribute | null
  readonly nothing: typeof nothingAttribute | null
  readonly oneGroupPerCard: boolean
  /** The groups: the columns, or the swimlanes. */
  readonly store: GroupStore
  private readonly inModels: CardModel[]
  private watchersOff?: Off | void

  constructor(
    readonly given: BoardSpec,
    private readonly scope: BoardScope,
  ) {
    this.wanted = given?.inPlaceOf ?? given
    const id = given?.type === 'attribute' && isNumber(given.id) ? given.id : undefined
    this.attribute = (id !== undefined && this.models.getGroupableAttributes({ id }).at(0)) || null
    this.groupType = this.groupTypeOf(given)
    const grouped = this.attribute ?? this.groupType
    this.nothing = grouped ? null : nothingAttribute
    this.type = this.attribute ? 'attribute' : grouped ? 'group_type' : 'nothing'
    this.spec = { type: this.type, id: (grouped ?? nothingAttribute).id }
    this.inModels = this.attribute ? this.models.getModelsWithAttributes({ id: this.attribute.id }, null) : []
    this.oneGroupPerCard = this.isOneGroupPerCard()
    this.store = this.attribute && !this.groupType ? this.makeValueGroups(this.attribute) : this.groups()
  }

  get isAsWanted(): boolean {
    return this.wanted?.id === undefined || this.wanted.id === this.spec.id
  }

  /** Another grouping shows, as the group type that is wanted is not in use here. */
  get isStandIn(): boolean {
    const { spec, wanted } = this
    // Without an id, it is the first one of the workspace.
    return (
      wanted?.type === 'group_type' && (wanted.id === undefined ? this.isNothing() : wanted.id !== spec.id)
    )
  }

  /** Of a field whose choices are groups, the type is only given with `andFromAttribute`. */
  getGroupType(andFromAttribute = false): CardGroupType | null {
    return andFromAttribute || !this.attribute ? this.groupType : null
  }

  getAttribute(): Attribute | null {
    return this.attribute
  }

  getName(plural = false): string {
    const [attribute, groupType] = [live(this.attribute), live(this.groupType)]
    if (attribute) return attribute.name
    if (!groupType) return nothingAttribute.name
    return (plural ? groupType.plural_name : groupType.singular_name) || groupType.name
  }

  getLabel(plural?: boolean): string {
    return this.getName(plural)
  }

  getGroupStore(): GroupStore {
    return this.store
  }

  isGroupType(groupType?: Pick<CardGroupType, 'id'> | null, orGroupTypeAttribute = false): boolean {
    const own = this.getGroupType(orGroupTypeAttribute)
    return !!own && (!groupType || own.id === groupType.id)
  }

  isAttribute(field?: { id: Id } | null): boolean {
    return !!this.attribute && (!field || this.attribute.id === field.id)
  }

  isNothing(): boolean {
    return this.type === 'nothing'
  }

  // What only views that span workspaces group by
  isName = () => false
  isProjects = () => false
  isOrgs = () => false
  isTeams = () => false

  equals({ attribute, groupType, nothing }: BoardGroupBy): boolean {
    return isEqual([attribute, groupType, nothing], [this.attribute, this.groupType, this.nothing])
  }

  /** Its groups no longer follow the values of the field. */
  removeWatchers(): void {
    this.watchersOff?.()
  }

  static getSpecs(positions: readonly BoardGroupBy[] | null): BoardGroupBySpec[] | null {
    return positions && positions.map(({ spec }) => spec)
  }

  /** The cards of the board that are in none of the groups. */
  get ungroupedCardsStore(): CardStore {
    return this.ungrouped.value
  }

  private readonly ungrouped = computed(() =>
    services.boardContext.cardsOf(this.scope).scoped(this.ungroupedScopeFilters()),
  )

  private ungroupedScopeFilters(): Filters<ReturnType<CardStore['get']>> {
    const { attribute, groupType, inModels, store } = this
    if (attribute && services.attributeTypes.get(attribute.type)?.defaultValueIsUngrouped) return () => false
    const models = new Set<Id | null>(inModels.map(({ id }) => id))
    // Asking the store for each of thousands of cards takes much longer.
    const held = computed(() => new Set(live(store).query().pluck<Id>('id')))
    const valueGroups = computed(() => [...live(store).query()].filter(isDynamic))
    /** Not by a member who has left, or by a choice that is no longer offered. The groups may be on their way yet. */
    const isGrouped = (entry: FieldValue) =>
      entry.id === attribute?.id &&
      (!valueGroups.value.length || valueGroups.value.some((group) => group.holds?.(entry)))
    return {
      ...(groupType && { groups: (groups) => !groups?.some(({ id }) => held.value.has(id)) }),
      ...(attribute && { attributes: (entries) => !entries?.some(isGrouped) }),
      ...(attribute && !attribute.model_is_base && { model_id: (id) => models.has(id ?? null) }),
    }
  }

  private get models(): Services['cardModelStore'] {
    return services.cardModelStore.scopedByEnabled(this.scope.project)
  }

  /** What was grouped by and is gone makes room for the first group type of the workspace. */
  private groupTypeOf(spec: Spec): CardGroupType | null {
    const { cardGroupTypeStore } = services
    if (spec?.type === 'group_type') return cardGroupTypeStore.tryGet(spec.id) ?? this.defaultGroupType()
    if (spec?.type !== 'attribute' || !isNumber(spec.id)) return null
    const field = this.models.getAttribute(spec.id)
    if (field && field.type !== 'group_type') return null
    return cardGroupTypeStore.tryGet(field?.group_type_id) ?? this.defaultGroupType()
  }

  private defaultGroupType(): CardGroupType | null {
    const { cardGroupTypeStore } = services
    return cardGroupTypeStore.scopedByEnabled(this.scope.project).query().sortBy('id').first() ?? null
  }

  private isOneGroupPerCard(): boolean {
    const { attribute, groupType } = this
    if (groupType) return groupType.one_group_per_card
    const type = attribute && services.attributeTypes.get(attribute.type)
    return !type?.isGroupByStoreAppendable?.(attribute!)
  }

  /** Follows the inclusion of archived groups by itself. */
  private groups(): GroupStore {
    const { scope } = this
    return services.cardGroupStore
      .scopedByType(this.groupType, scope.board)
      .scoped({ is_archived: (isArchived) => scope.includeArchived || !isArchived })
  }

  private makeValueGroups(field: Attribute): GroupStore {
    const store = services.cardGroupStore.newInstance()
    store.resetWithoutLocalStorage()
    const owner = services.cardModelStore.getAttributeOwner(field)
    const type = services.attributeTypes.get(field.type)
    this.watchersOff = type?.fillCardGroupByStore?.(this.scope.board, owner, field, store)
    return store
  }
}
