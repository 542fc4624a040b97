/*
 * Lists what the fields of an import source can become, and which types a new field can have.
 * Special targets come first, then the contexts and fields of an existing workspace, then the two
 * choices that make something new. Mapping searches this list by name and type and takes the first
 * match, so the order within a kind matters.
 */
import { byName } from '@/app/common/byName'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { AttributeTypeDescriptor } from '@/app/attributes/descriptor'
import type { Project } from '@/services/records'

export type FixedTarget = 'title' | 'comment' | 'children' | 'model' | 'ref'

/** What a field of the source can become. */
export interface MappingChoice {
  type: FixedTarget | 'context' | 'attribute' | 'custom_context' | 'custom_attr'
  section: string
  /** Never translated: the labels of the source are compared with it. */
  name: string
  display_name: string
  /**
   * Set for existing fields only. There it decides, through importKey, whether the field can tell
   * which card a row is about.
   */
  attr_type?: string
}

/**
 * A missing type counts as unfit, so a field whose type is not found is left out instead of
 * failing.
 */
const takesValues = (type: AttributeTypeDescriptor | null) =>
  !!type && !type.hidden && !type.decorative && !type.notConvertible

/**
 * Types with the same alias appear once, under the title of the first.
 */
export const newFieldTypes = () =>
  services.attributeTypes
    .getAll()
    .filter(takesValues)
    .map(({ alias, name, title }) => ({ name: alias ?? name, title }))
    .filter((type, index, all) => all.findIndex(({ name }) => name === type.name) === index)

const contextChoices = (project: Project): MappingChoice[] =>
  services.cardGroupTypeStore
    .scopedByEnabled(project, false)
    .query()
    .toArray()
    .sort(byName)
    .map(({ name }) => ({ type: 'context', section: _('Existing contexts'), name, display_name: name }))

/**
 * Sorting comes before the removal of duplicates, so of 'Budget' and 'budget' the one that sorts
 * first remains. Labels are matched regardless of case and could not tell the two apart.
 */
function fieldChoices(project: Project): MappingChoice[] {
  const { attributeTypes, cardModelStore } = services
  // A field of a base model shows its bare name, any other its model too, as in 'Amount
  // (Invoice)'.
  const bases = cardModelStore.getBaseModels(project).map(({ id }) => id)
  return cardModelStore
    .scopedByEnabled(project)
    .getAttributesFromModels(undefined, true)
    .filter(([{ type }]) => takesValues(attributeTypes.get(type)))
    .map(([{ name, type }, model]): MappingChoice => ({
      type: 'attribute',
      section: _('Existing fields'),
      name,
      display_name: bases.includes(model.id) ? name : `${name} (${model.name})`,
      attr_type: type,
    }))
    .sort(byName)
    .filter((choice, index, all) => all.findIndex(({ name }) => isSameName(name, choice.name)) === index)
}

/**
 * Mapping uses this as well, so labels and collisions follow the same rule as the duplicates here.
 */
export const isSameName = (a: string, b: string): boolean => a.toLowerCase() === b.toLowerCase()

/** Without a project, those for a new one. */
export function mappingChoices(project?: Project): MappingChoice[] {
  const special = (type: FixedTarget, name: string, display_name: string) => ({
    type,
    section: _('Special'),
    name,
    display_name,
  })
  // A card reference needs a workspace that exists. The names of the last two choices are not
  // sent: the row's own new name is used.
  return [
    special('title', 'Title', _('Title')),
    special('comment', 'Add as comment', _('Add as comment')),
    special('children', 'Add as child card', _('Add as child card')),
    special('model', 'Type', _('Type')),
    ...(project
      ? [special('ref', 'Card ref', _('Card ref')), ...contextChoices(project), ...fieldChoices(project)]
      : []),
    { type: 'custom_context', section: _('New'), name: 'New context', display_name: _('New context') },
    { type: 'custom_attr', section: _('New'), name: 'New field', display_name: _('New field') },
  ]
}
