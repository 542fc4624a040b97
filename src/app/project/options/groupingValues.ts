/*
 * Turns the chosen grouping into the list of groups that cards would fall into. `groupingValues`
 * splits a key such as "group_type:4" into kind and rest and hands it to the function for that
 * kind. Names are looked up by a search on the server, ids in the stores of the workspace. Apart
 * from the states, a list that is found opens with a choice for cards without a value.
 */
import { ModelAttributeGroup } from '@/app/card-models/ModelAttributeGroup'
import type { OptionChoice, WidgetSettings } from '@/app/common/options'
import { quietly } from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import { ApiFailure } from '@/services/apiTypes'
import type { Attribute, Card } from '@/services/records'
import { groupsOfType, parentOf } from './choices'
import { scopesOf } from './search'

/**
 * `undefined` says that the groups cannot be told from these settings; an empty list says that
 * there are none to offer.
 */
type Choices = OptionChoice[] | undefined

/** The value of the option that names the grouping: "state", "models", "group_type:4", "name:Owner". */
export const groupingOf = (settings: WidgetSettings) =>
  settings[settings.group_by_from ?? ''] as string | null | undefined

/** Under one heading, after the choice that stands for cards without a value. */
const withEmpty = (heading: string, choices: readonly OptionChoice[]): OptionChoice[] => [
  ['__empty__', _('(No {empty_dimension})', { empty_dimension: heading }), heading],
  ...choices.map(([value, label]): OptionChoice => [value, label, heading]),
]

function cardTypes({ project, card }: WidgetSettings): OptionChoice[] {
  const { cardModelStore, projectStore } = services
  // A card without a project in the settings leads to its project through the store; with neither,
  // only the empty choice is left.
  const owner = project ?? (card && projectStore.tryGetForCard(card))
  const models = owner ? cardModelStore.scopedByEnabled(owner).query().sortBy('name').toArray() : []
  return withEmpty(
    _('Card type'),
    models.filter(({ base_model_type }) => !base_model_type).map(({ id, name }) => [id, name]),
  )
}

async function foundValues(name: string, settings: WidgetSettings): Promise<OptionChoice[]> {
  if (!name) return []
  const request = services.searchService.list_group_by_groups(name, settings.filter, scopesOf(settings))
  const values = await quietly<string[]>(request.get)
  return withEmpty(
    name,
    values.map((value) => [value, value]),
  )
}

function groups(typeId: number | null | undefined, parent: Card): Choices {
  const type = services.cardGroupTypeStore.tryGet(typeId)
  return type ? withEmpty(type.name, groupsOfType(type, parent)) : undefined
}

async function fieldValues(field: Attribute | undefined, parent: Card): Promise<Choices> {
  if (!field) return []
  // Such a field takes its values from the groups of a type, so it is answered like a "group_type"
  // grouping.
  if (field.type === 'group_type') return groups(field.group_type_id, parent)
  const { attributeTypes, attributeTypeSelectUtils } = services
  const fields = new ModelAttributeGroup(null, null, [field])
  // Makes a promise of the callback, so that a failed lookup rejects instead of passing for an
  // empty list.
  const choices = await new Promise<unknown[]>((resolve, reject) =>
    attributeTypeSelectUtils.getChoices(fields, field, parent, (found, hasFailed) =>
      hasFailed ? reject(new ApiFailure(0)) : resolve(found),
    ),
  )
  // Without a formatter the choices are taken as they come, so they must already be pairs of value
  // and label.
  const format = attributeTypes.get(field.type)?.groupByChoiceFormatter
  return withEmpty(field.name, (format ? choices.map((choice) => format(choice)) : choices) as OptionChoice[])
}

/** The groups into which the chosen grouping sorts cards. */
export function groupingValues(settings: WidgetSettings): Choices | Promise<Choices> {
  const grouping = groupingOf(settings)
  if (!grouping) return []
  if (grouping === 'models') return cardTypes(settings)
  if (grouping === 'state')
    return services.cardStateStore.getBuiltinStates().map(({ id, label }) => [id, label, _('State')])
  const [kind] = grouping.split(':')
  // Cuts only at the first colon: "name:Phase: two" gives the kind "name" and the key "Phase:
  // two".
  const key = grouping.slice(kind.length + 1)
  if (kind === 'name' && settings.filter_scopes?.length) return foundValues(key, settings)
  const parent = parentOf(settings)
  if (parent && kind === 'attribute')
    return fieldValues(services.cardModelStore.getAttribute(Number(key)), parent)
  return parent && kind === 'group_type' ? groups(Number(key), parent) : undefined
}
