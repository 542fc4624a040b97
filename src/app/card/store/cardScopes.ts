import { valueTitles } from '@/app/attributes/valueTitles'
import { services } from '@/app/registry'
import type { Card, CardGroupMembership, CardGroupType, FieldValue, Id } from '@/services/records'
import { isEqual, Matchers, type Matcher, type StoreResults } from '@/store'
import { CardPlaces } from './cardPlaces'
import type { OrderBy } from './cardUtils'

type Groups = Card['groups'] | undefined

const compareExactly = new Intl.Collator(undefined, { sensitivity: 'variant' }).compare
const compareLetters = new Intl.Collator(undefined, { sensitivity: 'accent' }).compare

/** Whether an entry is this value, or has it in its list, where records count by their ids. */
export const holdsValue = ({ value: held }: FieldValue, value: unknown): boolean =>
  Array.isArray(held)
    ? held.some((item) => isEqual(item, value) || (item as { id?: unknown } | null)?.id === value)
    : held === value

/** Whether one of the memberships has this title, and this group type if one is named. */
const matchTitle =
  (compare: (a: string, b: string) => number, title?: string | null, typeName?: string) =>
  (groups: Groups): boolean =>
    !!groups?.some((membership) => {
      if (compare(membership.title ?? '', title ?? '') !== 0) return false
      if (!typeName) return true
      const type = services.cardGroupTypeStore.tryGet(membership.type_id)
      return !!type && compare(type.name, typeName) === 0
    })

/** The windows on the cards through which boards, lists and pickers look. Templates show in none of them. */
export class CardScopes extends CardPlaces {
  scopedByOrg(org: { id: number }): this {
    return this.scopedByCards({ owner: Matchers.objMatch({ type: 'org', id: org.id }) })
  }

  scopedByProject(project: { id: number }, isArchived?: boolean): this {
    return this.scopedByCards({ project_id: project.id }, isArchived)
  }

  /** The boards below that of the workspace. A link to one would show it twice. */
  scopedByBoards(project: { id: number }): this {
    const cards = this.scopedByProject(project)
    // Few cards are boards, so that is asked first.
    return this.scoped(
      (card) =>
        card.board_created &&
        !!card.parent_id &&
        !card.is_link &&
        !card.is_archived &&
        !card.is_parent_archived &&
        cards.match(card),
    )
  }

  scopedByParent(parent: { id: Id }, isArchived?: boolean, includeDescendants = false): this {
    return includeDescendants
      ? this.scopedByCards({ path: Matchers.arrayOfObjMatch({ id: String(parent.id) }) }, isArchived)
      : this.scopedByCards({ parent_id: parent.id }, isArchived)
  }

  scopedByParentAndGroup(
    parent: { id: Id },
    group: { id: Id },
    isArchived?: boolean,
    includeDescendants?: boolean,
  ): this {
    return this.scopedByParent(parent, isArchived, includeDescendants).scoped({
      groups: this.matchGroup(group.id),
    })
  }

  /** Archived groups, and those that the group store doesn't hold, don't count. */
  scopedByUngrouped(
    parent: { id: Id },
    groupType: Pick<CardGroupType, 'id'>,
    isArchived?: boolean,
    includeDescendants?: boolean,
  ): this {
    const isGrouped = ({ id, type_id }: CardGroupMembership) =>
      type_id === groupType.id && this.cardGroupStore.tryGet(id)?.is_archived === false
    return this.scopedByParent(parent, isArchived, includeDescendants).scoped({
      groups: (groups) => !groups?.some(isGrouped),
    })
  }

  scopedByStateValue(
    parent: { id: Id },
    state: Card['state'],
    isArchived?: boolean,
    includeDescendants?: boolean,
  ): this {
    return this.scopedByParent(parent, isArchived, includeDescendants).scoped({ state })
  }

  /** `matchMissingValue` lets cards in that lack the field. */
  scopedByAttributeValue(
    parent: { id: Id } | null,
    fieldId: number,
    value: unknown,
    isArchived: boolean | undefined,
    matchMissingValue: boolean,
    includeDescendants?: boolean,
    valueMatcher?: (value: unknown, held: unknown) => boolean,
  ): this {
    const isHeld = (entry: FieldValue) =>
      valueMatcher ? valueMatcher(value, entry.value) : holdsValue(entry, value)
    const scope = parent
      ? this.scopedByParent(parent, isArchived, includeDescendants)
      : this.scopedByCards({}, isArchived)
    return scope.scoped({
      attributes: (entries) => {
        const entry = entries?.find(({ id }) => id === fieldId)
        return entry ? isHeld(entry) : matchMissingValue
      },
    })
  }

  /** Cards with this value in a field of that name, or in a group of that title. Without a parent, all cards. */
  scopedByAttributeValueOrGroup(
    parent: { id: Id } | null,
    fieldName: string,
    value: unknown,
    options: { isArchived?: boolean; includeDescendants?: boolean; caseInsensitive?: boolean } = {},
  ): this {
    const { isArchived, includeDescendants, caseInsensitive } = options
    const compare = caseInsensitive ? compareLetters : compareExactly
    const isText = (held: string) => compare(held, String(value)) === 0
    const isHeld = (entry: FieldValue): boolean => {
      const type = services.attributeTypes.get(entry.type)
      if (type?.equals) return type.equals(entry, value)
      return valueTitles(entry).some(isText) || holdsValue(entry, value)
    }
    const title = value as string
    const isInGroup = caseInsensitive
      ? this.matchGroupTitleCaseInsensitive(title)
      : this.matchGroupTitle(title)
    const scope = parent ? this.scopedByParent(parent, isArchived, includeDescendants) : this
    return scope.scoped(
      ({ attributes, groups }) =>
        attributes.some((entry) => entry.name === fieldName && isHeld(entry)) || isInGroup(groups),
    )
  }

  scopedByMemberAttribute(userId: number): this {
    return this.scopedByCards({
      attributes: Matchers.arrayMatch(
        ({ type, value }: FieldValue) =>
          type === 'members' && (value as { id: number }[] | null)?.some(({ id }) => id === userId),
      ),
    })
  }

  /** Notes the card's place in the group, by which `queryByOrder` sorts. */
  matchGroup(groupId: Id): Matcher<Groups> {
    return (groups, meta) => {
      const membership = groups?.find(({ id }) => id === groupId)
      if (membership) meta.position = membership.position
      return !!membership
    }
  }

  matchGroupTitle(title: string, groupTypeName?: string): (groups: Groups) => boolean {
    return matchTitle((a, b) => (a === b ? 0 : 1), title, groupTypeName)
  }

  /** Accents count. No title matches groups without one. */
  matchGroupTitleCaseInsensitive(title?: string | null, groupTypeName?: string): (groups: Groups) => boolean {
    return matchTitle(compareLetters, title, groupTypeName)
  }

  /** All cards of this view as the user ordered them: by a property or field, or by hand. */
  queryByOrder(orderBy?: OrderBy | null, ungroupedPosition = false): StoreResults<Card> {
    const cards = this.query()
    if (orderBy) return cards.sort(services.cardUtils.getCompareFunc(orderBy))
    const hasPlaces = cards.meta.get(cards.first()?.id)?.position !== undefined
    return cards.sortBy(hasPlaces && !ungroupedPosition ? 'meta:position' : 'position', true)
  }

  isCardDescendantOf(card: Card, ancestor: { id: Id }): boolean {
    for (let parentId = card.parent_id; parentId !== null;) {
      if (parentId === ancestor.id) return true
      parentId = this.data.get(parentId)?.parent_id ?? null
    }
    return false
  }

  private scopedByCards(filters: Parameters<typeof this.scoped>[0] & object, isArchived?: boolean): this {
    const isLive = { is_template: Matchers.isFalsy }
    return this.scoped({
      ...filters,
      ...isLive,
      ...(isArchived === undefined ? {} : { is_archived: isArchived }),
    })
  }
}
