import { Injectable } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Attribute, FieldValue } from '@/services/records'
import type { Off } from '@/store'
import type { AttributeGroup } from '../AttributeGroup'
import type { FieldOwner } from '../descriptor'
import { isEmptyValue } from '../values'
import { aggregators } from './aggregators'
import { AttributeReprWidgets } from './AttributeReprWidgets'
import type { ReprComponent, ReprWidget } from './reprWidget'

declare module '@/app/registry' {
  interface Services {
    attributeRepr: AttributeRepr
  }
}

const entryOf = ({ attributes }: FieldOwner, field: Attribute): FieldValue | undefined =>
  attributes?.find(({ id }) => id === field.id)

/** What fields show where there is no room to edit them: on tiles, in table cells, in journals. */
export class AttributeRepr extends Injectable('attributeTypes') {
  readonly aggregators = aggregators

  /** Of all fields of the set, in its order. */
  getWidgets(fields: AttributeGroup, object: FieldOwner): ReprWidget[] {
    return fields
      .toArray()
      .flatMap((field) => this.widgetsOf(field, object, fields.getObjAttribute(object, field)))
  }

  getAttributeWidgets(field: Attribute, object: FieldOwner): ReprWidget[] {
    return this.widgetsOf(field, object, entryOf(object, field))
  }

  /** Joins widgets that belong together, and puts them first. */
  aggregate(widgets: ReprWidget[]): ReprWidget[] {
    const joined = new Map<string, Map<string, ReprWidget[]>>()
    const others: ReprWidget[] = []
    for (const widget of widgets) {
      const { aggregate: key, aggregator = widget.type } = widget
      if (!key) {
        others.push(widget)
        continue
      }
      const groups = joined.get(aggregator) ?? new Map<string, ReprWidget[]>()
      joined.set(aggregator, groups.set(key, [...(groups.get(key) ?? []), widget]))
    }
    const merged = [...joined].flatMap(([name, groups]) => [...groups.values()].flatMap(aggregators[name]))
    return [...merged, ...others]
  }

  /** Leaves out what has nothing to show. On its own, a zero is something. */
  filter(widgets: ReprWidget[], withZero = false): ReprWidget[] {
    return widgets.filter(({ value }) =>
      Array.isArray(value) ? value.length : value || (withZero && value === 0),
    )
  }

  /** What draws the widgets of a type of fields. */
  getComponent(typeName: string): ReprComponent {
    return this.attributeTypes.get(typeName)?.reprComponent ?? AttributeReprWidgets
  }

  triggerClickAction(field: Attribute, object: FieldOwner): void {
    this.attributeTypes.get(field.type)?.reprClickAction?.(object, entryOf(object, field), field)
  }

  /** Answers clicks on the element that shows a field. */
  setReprEventListeners(
    element: HTMLElement,
    screen: Screen,
    fields: AttributeGroup,
    field: Attribute,
    object: FieldOwner,
    editable?: boolean,
  ): Off {
    const own = this.attributeTypes.get(field.type)?.setReprEventListeners
    if (own) return own(element, screen, fields, field, object, editable)
    return this.setWidgetsEventListeners(element, screen, fields, field, object, editable)
  }

  /** A link opens; a click beside it opens the field's editor, if there is one. */
  setWidgetsEventListeners(
    element: HTMLElement,
    screen: Screen,
    fields: AttributeGroup,
    field: Attribute,
    object: FieldOwner,
    editable?: boolean,
  ): Off {
    const onClick = (event: MouseEvent) => {
      if ((event.target as Element).closest('.attribute-repr-widget.clickable')) {
        event.stopPropagation()
        this.triggerClickAction(field, object)
      } else if (editable) {
        fields.openEditor?.(object, field, element, screen)
      }
    }
    element.addEventListener('click', onClick)
    return () => element.removeEventListener('click', onClick)
  }

  private widgetsOf(field: Attribute, object: FieldOwner, entry: FieldValue | undefined): ReprWidget[] {
    const type = this.attributeTypes.get(field.type)
    if (!type?.getReprWidgets || (!type.noAttributeValue && isEmptyValue(entry?.value))) return []
    const widgets = type.getReprWidgets(object, entry, field)
    for (const widget of widgets) widget.attribute = field
    return widgets
  }
}
