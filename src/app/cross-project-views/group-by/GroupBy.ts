import { services, type Services } from '@/app/registry'
import type { GroupLevel } from '@/app/view-modes/cardSource'
import type { Attribute, Card, CardGroup, CardGroupType, GroupBySpec, Project } from '@/services/records'
import { isEqual } from '@/store'

type CardStore = Services['cardStore']
type GroupStore = Services['cardGroupStore']

/** What a group-by is told of its view. */
export interface Grouped {
  cards: CardStore
  includeArchived: boolean
  /** None where the view spans workspaces. */
  project: Project | null
  filter?: string | null
}

/** One of the two things that a view groups its cards by. It never changes: another grouping is another one. */
export abstract class GroupBy implements GroupLevel {
  oneGroupPerCard = true
  ungroupedCardsStore: CardStore
  protected groupStore?: GroupStore

  constructor(
    readonly spec: Partial<GroupBySpec> | undefined,
    protected readonly view: Grouped,
  ) {
    this.ungroupedCardsStore = view.cards
  }

  abstract getLabel(): string

  /** Unless the groups are stored ones, a store of its own. */
  getGroupStore(): GroupStore {
    if (!this.groupStore) {
      this.groupStore = services.cardGroupStore.newInstance()
      this.groupStore.resetWithoutLocalStorage()
    }
    return this.groupStore
  }

  getUngroupedCardsStore(): CardStore {
    return this.ungroupedCardsStore
  }

  /** The cards of one of its groups, where it has a faster way to them than the group's own store. */
  cardsIn?(group: CardGroup): readonly Card[] | undefined

  getGroupType(): CardGroupType | null {
    return null
  }

  getAttribute(): Attribute | null {
    return null
  }

  equals(other: GroupBy): boolean {
    return isEqual(this.spec, other.spec)
  }

  /** Its groups no longer follow anything. */
  removeWatchers(): void {}

  isGroupType = (): boolean => this.spec?.type === 'group_type'
  isAttribute = (): boolean => this.spec?.type === 'attribute'
  isName = (): boolean => this.spec?.type === 'name'
  isProjects = (): boolean => this.spec?.type === 'projects'
  isOrgs = (): boolean => this.spec?.type === 'orgs'
  isTeams = (): boolean => this.spec?.type === 'teams'
  isNothing = (): boolean => isNothingSpec(this.spec)
}

export const isNothingSpec = (spec?: Partial<GroupBySpec> | null): boolean =>
  !spec?.type || spec.type === 'nothing'
