/*
 * Builds the lists from which a user picks group types, fields, groupings, groups, log types and
 * request forms. Each choice is a value, a label and mostly a heading. Settings with a project or
 * an organisation are answered from stores, in most cases after loading them, with ids as values;
 * settings of a search are answered by the server, with names as values. Server requests made here
 * go through `quietly`, and a failure is passed on to the caller.
 */
import type { OptionChoice, RecordRef, WidgetSettings } from '@/app/common/options'
import { quietly } from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Card, CardGroupType, Id } from '@/services/records'
import { cardTypesOf, groupTypesOf } from './owned'
import { isSearch, scopesOf } from './search'

type Named = { id: Id; name: string }

/**
 * With the prefix "attribute:", a record with id 7 named "Due date" gives ["attribute:7", "Due
 * date", heading]. Without a prefix the id keeps its type, so a number stays a number.
 */
const under = (heading: string, records: readonly Named[], prefix?: string): OptionChoice[] =>
  records.map(({ id, name }) => [prefix ? `${prefix}${id}` : id, name, heading])

/**
 * Searches know things by name only, so the name serves as the id too.
 */
const byName = (name: string): Named => ({ id: name, name })

const groupingsOf = ({ filter, filter_scopes }: WidgetSettings) =>
  services.cardsViewGroupByListGenerator.generateFromFilter(filter, filter_scopes)

/** The board whose groups are meant. */
export const parentOf = ({ card, project }: WidgetSettings): Card | undefined =>
  card ?? project?.top_level_card

export const groupsOfType = (type: CardGroupType, parent: Card): OptionChoice[] =>
  services.cardGroupStore
    .scopedByType(type, parent, false)
    .query()
    .sortBy('position')
    .toArray()
    .map(({ id, title }) => [id, title, type.name])

export async function groupTypeChoices(settings: WidgetSettings): Promise<OptionChoice[]> {
  if (!isSearch(settings)) return under(_('Group types'), await groupTypesOf(settings, true))
  const names = (await groupingsOf(settings))
    .filter(({ types }) => types.includes('context') || types.includes('group_type'))
    .map(({ id }) => byName(id))
  return under(_('Group types'), names)
}

export async function attributeChoices(settings: WidgetSettings): Promise<OptionChoice[]> {
  // `type` may be one type, a list or missing. `flat` makes a list of each; a missing one becomes
  // [undefined], which matches no field.
  const isWanted = (type: string) => [settings.type].flat().includes(type)
  if (settings.filter_scopes?.length || settings.filter) {
    const request = services.searchService.list_filterable_fields(scopesOf(settings))
    const fields = Object.entries(await quietly<Record<string, string>>(request.get))
    const names = fields.filter(([, type]) => isWanted(type)).map(([name]) => byName(name))
    return under(_('Fields'), names)
  }
  const cardTypes = await cardTypesOf(settings)
  return under(_('Fields'), cardTypes?.getAttributesFromModels(({ type }) => isWanted(type)).toArray() ?? [])
}

export async function groupByChoices(settings: WidgetSettings): Promise<OptionChoice[]> {
  const state: OptionChoice = ['state', _('State'), _('Other')]
  if (settings.project || settings.org) {
    // `cardTypesOf` gives `undefined` only without a project and an organisation, which the
    // condition above rules out; hence the `!` below.
    const [groupTypes, cardTypes] = await Promise.all([groupTypesOf(settings, false), cardTypesOf(settings)])
    return [
      ...under(_('Contexts'), groupTypes, 'group_type:'),
      ...under(_('Fields'), cardTypes!.getGroupableAttributes().toArray(), 'attribute:'),
      ['models', _('Card types'), _('Other')],
      state,
    ]
  }
  if (!isSearch(settings)) return []
  const found = await groupingsOf(settings)
  // Splits the groupings in two: those with the type "context", and all others, which go under the
  // fields.
  const names = (ofContexts: boolean) =>
    found.filter(({ types }) => types.includes('context') === ofContexts).map(({ id }) => byName(id))
  return [...under(_('Contexts'), names(true), 'name:'), ...under(_('Fields'), names(false), 'name:'), state]
}

/** The value of the option that names the type of the groups. */
export const groupTypeOf = (settings: WidgetSettings) =>
  settings[settings.group_type_from ?? ''] as RecordRef | null | undefined

/**
 * An empty list means that the chosen type is not in the store or has no groups. `undefined` means
 * that the settings do not say where to look, or that the search knows no type of the wanted name.
 */
export async function groupChoices(settings: WidgetSettings): Promise<OptionChoice[] | undefined> {
  const { cardGroupStore, cardGroupTypeStore, searchService } = services
  const wanted = groupTypeOf(settings)
  const parent = parentOf(settings)
  if (parent && wanted) {
    const type = cardGroupTypeStore.tryGet(Number(wanted.id))
    return type ? groupsOfType(type, parent) : []
  }
  if (parent) {
    // With no type chosen, the groups of all types are mixed, so each takes the name of its own
    // type as heading.
    const groups = cardGroupStore.scopedByAvailableForChildren(parent).query().toArray()
    return groups.map(({ id, title, type_id }) => [id, title, cardGroupTypeStore.tryGet(type_id)?.name])
  }
  if (!settings.filter_scopes?.length) return undefined
  const data = await quietly<Record<string, string[]>>(searchService.list_groups(scopesOf(settings)).get)
  // The answer is keyed by type name, so the wanted type is compared by name here, but by id on a
  // board.
  const types = Object.entries(data).filter(([name]) => !wanted || name === wanted.name)
  if (wanted && !types.length) return undefined
  return types.flatMap(([type, titles]) => under(type, titles.map(byName)))
}

export async function logTypeChoices({ project }: WidgetSettings): Promise<OptionChoice[]> {
  if (!project) return []
  const { projectLogTypeStore: store } = services
  await store.loader().loadAll(project)
  return under(_('Categories'), store.scopedByProject(project).query().toArray())
}

export async function requestFormChoices({ project }: WidgetSettings): Promise<OptionChoice[]> {
  if (!project) return []
  return under(_('Forms'), await services.requestFormStore.loader().loadAllForProject(project))
}
