import { nameMatch, unescapeName } from '@/app/common/vql'
import { services } from '@/app/registry'
import type { CardGroup, CardGroupType } from '@/services/records'
import type { BoardScope } from './boardScope'

const name = /\{[^}]*\}|[a-z\d_\u00C0-\u017F]+/.source
const tags = new RegExp(`#(${name})(?::(${name}))?`, 'gi')
const negation = /(^|\s)not\s/i

/** `#Type:Name` names a group of a type, `#Name` a group of any type. */
interface GroupTag {
  type?: string
  title: string
}

/** The groups that a query asks for; none if it also says what must not be. */
function groupTagsOf(query: string): GroupTag[] {
  if (negation.test(query)) return []
  return Array.from(query.matchAll(tags), ([, first, second]) =>
    second === undefined
      ? { title: unescapeName(first) }
      : { type: unescapeName(first), title: unescapeName(second) },
  )
}

const typeNamed = ({ project }: BoardScope, type: string): CardGroupType | undefined =>
  services.cardGroupTypeStore.queryByName(project, type, true).first()

/** The types of all groups with this title that cards of the board can be in. */
function typesWithGroup({ board, project }: BoardScope, title: string): number[] {
  const { id, type } = project.owner
  const homes = [undefined, null, board.id, project.top_level_card.id]
  const isNamed = (group: CardGroup) =>
    nameMatch(group.title, title) &&
    homes.includes(group.parent_id) &&
    group.owner?.id === id &&
    group.owner.type === type
  return services.cardGroupStore
    .query(isNamed)
    .toArray()
    .flatMap(({ type_id }) => type_id ?? [])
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
    for (const id of groupType ? [groupType.id] : typesWithGroup(scope, title)) wanted.add(id)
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
