/*
 * Describes label fields, whose value is not stored in the field but read from the groups of the
 * card. membershipsOf picks those of the field's group type, and widgets and sorting build on it,
 * with names and colours from the group store. Filters depend on whether a project is given. A
 * second descriptor offers the same as a choice of one.
 */
import type { MenuItemSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { groupTerm, ungroupedTerm } from '@/app/common/vql'
import { services } from '@/app/registry'
import type { Attribute, Card } from '@/services/records'
import type { AttributeTypeDescriptor, FieldOwner } from '../../descriptor'
import { groupWidget } from '../../representation/groupWidget'
import { idOf, popBy } from '../../values'

/**
 * An owner without groups counts as being in none.
 */
const membershipsOf = (card: FieldOwner, { group_type_id }: Attribute) =>
  ((card as Partial<Card>).groups ?? []).filter(({ type_id }) => type_id === group_type_id)

/**
 * The store's title goes first, being shared by all cards; the one in the membership stands in
 * while the group is not loaded.
 */
const titlesOf = (card: FieldOwner, field: Attribute): string[] =>
  membershipsOf(card, field).map(({ id, title }) => services.cardGroupStore.tryGet(id)?.title ?? title ?? '')

/** Stands for a group type: its value are the groups that a card is in. */
export const attributeTypeGroupType: AttributeTypeDescriptor<'group_type'> = {
  name: 'group_type',
  get title() {
    return _('Labels')
  },
  get description() {
    return _('Tag cards with multiple labels')
  },
  icon: 'tags',
  important: true,
  availableFor: ['card', 'form'],
  groupable: true,
  filterable: true,
  sortable: true,
  arrayValue: true,
  noAttributeValue: true,
  canHaveDefaultValue: true,
  widgetDirective: () => import('./AttributeTypeGroupType.vue'),
  editorDirective: () => import('./AttributeTypeGroupTypeEditor.vue'),
  formDirective: () => import('./AttributeTypeGroupTypeForm.vue'),
  editorOptions: { async: true },
  getReprWidgets(card, _entry, field) {
    const groupType = services.cardGroupTypeStore.tryGet(field.group_type_id)
    if (!groupType) return []
    return membershipsOf(card, field).flatMap(({ id }) => {
      const group = services.cardGroupStore.tryGet(id)
      // Groups that are not loaded or are archived are left out, so a card may show fewer labels
      // than it has memberships.
      return !group || group.is_archived ? [] : { ...groupWidget(group, groupType), groupType }
    })
  },
  formatValueItemToServer: idOf,
  popValue: popBy(idOf),
  /** By the first label in the alphabet; cards without labels come last. */
  compare(a, _entryOfA, b, _entryOfB, field) {
    const [ofA, ofB] = [titlesOf(a, field), titlesOf(b, field)]
    // The smallest title of both cards decides, and the card that has it goes first. With Bug and
    // UI against Docs it is Bug, giving 0 - 1 = -1. If both have it they are equal, whatever else
    // they hold. The sort goes by character codes, so capitals precede small letters.
    const [first] = [...ofA, ...ofB].sort()
    if (first === undefined) return 0
    if (!ofA.length || !ofB.length) return ofA.length ? -1 : 1
    return Number(ofB.includes(first)) - Number(ofA.includes(first))
  },
  getFilters(project, field, append) {
    const groupType = services.cardGroupTypeStore.tryGet(field.group_type_id)
    // With a project the filter needs the name of the group type, so an unknown type offers no
    // filters. Without one the field's own name is used.
    if (project && !groupType) return []
    const name = project ? groupType!.name : field.name
    const items: MenuItemSpec[] = [
      { label: _('None'), action: () => append(ungroupedTerm(name)) },
      { label: _('Any'), action: () => append(groupTerm(name)) },
      { label: '--' },
    ]
    // Groups are looked up under the project's top level card, so without a project only None and
    // Any can be offered.
    if (!project) return items
    const groups = services.cardGroupStore.scopedByType(groupType, project.top_level_card)
    for (const { title, color, icon } of groups.query().sortBy('position')) {
      items.push({
        label: title,
        color: color ?? undefined,
        icon: icon ?? undefined,
        classes: 'icon-right',
        action: () => append(groupTerm(name, title)),
      })
    }
    return items
  },
}

/**
 * Has no widgets or operations of its own, but points to group_type by its alias. The option
 * carries the flag by which cardGroupsMenu decides whether the menu stays open after a pick.
 */
export const attributeTypeGroupTypeMultipleChoice: AttributeTypeDescriptor<'group_type_multiple_choice'> = {
  name: 'group_type_multiple_choice',
  get title() {
    return _('Multiple choice')
  },
  get description() {
    return _('Choose a value from a list of items')
  },
  icon: 'list-ol',
  important: true,
  availableFor: ['card', 'form'],
  alias: 'group_type',
  aliasOptions: { one_group_per_card: true },
}
