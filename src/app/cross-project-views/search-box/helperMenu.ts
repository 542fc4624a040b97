import { ownItem, resetting, sharedItem, stateItem } from '@/app/card/menus/commonFilters'
import { joinSections, type MenuItemSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { groupTerm, heldTerm, personTerm, ungroupedTerm } from '@/app/common/vql'
import { services } from '@/app/registry'
import { nameOf } from '@/app/user/nameOf'
import type { FilterScope, ProjectMember } from '@/services/records'
import { requestGroupTitles } from '../group-by/fetchGroupSeeds'

/** What queries can ask about, by name: "context", "model" for the card type, or the name of a field type. */
export type FilterableFields = Record<string, string>

/** The server lists people by their names, which change and which several may have. */
function personTerms(name: string): string[] {
  const isNamed = ({ user }: ProjectMember) => !!user && nameOf(user) === name
  const usernames = new Set(services.projectMemberStore.query(isNamed).pluck<string>('user.username'))
  return Array.from(usernames.size ? usernames : [name], personTerm)
}

/** Ready conditions for a query in these workspaces. */
export function helperMenu(
  fields: FilterableFields,
  scopes: FilterScope[] | null | undefined,
  append: (term: string) => void,
): MenuItemSpec[] {
  const { attributeTypes } = services
  const condition = (label: string, term: string) => resetting({ label, action: () => append(term) })

  /** After its own entries, the submenu lists the values that the name has, once they have come. */
  function withValues(name: string, own: MenuItemSpec[], termsOf: (value: string) => string[]): MenuItemSpec {
    let values: MenuItemSpec[] = []
    return {
      label: name,
      submenu: () => () => [...own, ...values],
      options: {
        fetchData(loaded) {
          const request = requestGroupTitles(name, { query: 'True', scopes }).get<string[] | null>()
          const itemsFor = (value: string) => termsOf(value).map((term) => condition(value, term))
          // A failure has had its alert.
          void request.then(({ data }) => (values = (data ?? []).flatMap(itemsFor))).then(loaded, loaded)
        },
      },
    }
  }

  function fieldItem([name, kind]: [string, string]): MenuItemSpec[] {
    const type = kind === 'context' || kind === 'model' ? undefined : attributeTypes.get(kind)
    if (!type) return []
    const own = type.getFilters?.(null, { name }, append).map(resetting) ?? []
    if (kind === 'group_type') return [withValues(name, own, (title) => [groupTerm(name, title)])]
    if (kind === 'members')
      return [withValues(name, own, (person) => personTerms(person).map((term) => heldTerm(term, name)))]
    return own.length ? [{ label: name, submenu: own }] : []
  }

  function contextItem([name, kind]: [string, string]): MenuItemSpec[] {
    if (kind !== 'context') return []
    const own = [
      condition(_('None'), ungroupedTerm(name)),
      condition(_('Any'), groupTerm(name)),
      '--' as const,
    ]
    return [withValues(name, own, (title) => [groupTerm(name, title)])]
  }

  return joinSections([
    Object.entries(fields).flatMap(fieldItem),
    Object.entries(fields).flatMap(contextItem),
    [ownItem(append), stateItem(append), sharedItem(append)].map(resetting),
  ])
}
