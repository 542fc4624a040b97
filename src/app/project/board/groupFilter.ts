import { nameMatch, textPattern, unescapeName } from '@/app/common/vql'
import { services } from '@/app/registry'
import type { CardGroup, CardGroupType } from '@/services/records'
import type { BoardScope } from './boardScope'

const braced = /\{[^}]*\}/.source
const name = `${braced}|[a-z\\d_\\u00C0-\\u017F]+`
const tags = new RegExp(`#(${name})(?::(${name}))?`, 'gi')
const names = new RegExp(braced, 'g')
/** Between braces a quote is part of the name. */
const namesAndTexts = new RegExp(`(${braced})|${textPattern}`, 'g')
const alternatives = /\b(not|or)\b/i

/** `#Type:Name` names a group of a type, `#Name` a group of any type. */
interface GroupTag {
  type?: string
  title: string
}

/** The groups in which a card must be; none if the query also finds cards in others. */
function groupTagsOf(query: string): GroupTag[] {
  const terms = query.replace(namesAndTexts, '$1')
  if (alternatives.test(terms.replace(names, ''))) return []
  return Array.from(terms.matchAll(tags), ([, first, second]) =>
    second === undefined
      ? { title: unescapeName(first) }
      : { type: unescapeName(first), title: unescapeName(second) },
  )
}

const typeNamed = ({ project }: BoardScope, type: string): CardGroupType | undefined =>
  services.cardGroupTypeStore.queryByName(project, type, true).first()

/** The types of all groups with this title that cards of the board can be in. */
function typesWithGroup({ board, project }: BoardScope, title: string): Set<number> {
  const { id, type } = project.owner
  const homes = [undefined, null, board.id, project.top_level_card.id]
  const isNamed = (group: CardGroup) =>
    nameMatch(group.title, title) &&
    homes.includes(group.parent_id) &&
    group.owner?.id === id &&
    group.owner.type === type
  const groups = services.cardGroupStore.query(isNamed).toArray()
  return new Set(groups.flatMap(({ type_id }) => type_id ?? []))
}

/**
 * Whether a group can hold cards that the query finds. The server alone knows the cards; a group is only left out when
 * the query asks for other groups of its type, and for nothing that the board isn't grouped by.
 */
export function matchGroup(scope: BoardScope, query: string, group: CardGroup): boolean {
  const wanted = new Set<unknown>()
  for (const { type, title } of groupTagsOf(query)) {
    const groupType = type === undefined ? undefined : typeNamed(scope, type)
    if ((type !== undefined && !groupType) || nameMatch(group.title, title)) return true
    const types = groupType ? new Set([groupType.id]) : typesWithGroup(scope, title)
    // Its cards may be in any of them.
    if (types.size > 1) return true
    for (const id of types) wanted.add(id)
  }
  const grouped = new Set<unknown>(scope.groupBy?.map((position) => position.getGroupType(true)?.id))
  return !wanted.has(group.type_id) || [...wanted].some((id) => !grouped.has(id))
}

/** For columns and swimlanes, whether the query asks for some of their groups, so that the empty ones can go. */
export function filterGroups(scope: BoardScope, query: string): boolean[] {
  const tag = groupTagsOf(query).find(({ type }) => type !== undefined)
  const groupType = tag && typeNamed(scope, tag.type!)
  return [0, 1].map((index) => !!groupType && !!scope.groupBy?.[index].isGroupType(groupType, true))
}
