/*
 * Finds the choices of list-like fields and compares them with held values. The options from
 * `getOptions` decide where choices come from: the field's own items, a list in the options, or
 * the field set, which gets the callback. `format` brings a held value into the same shape, pairs
 * that begin with the value, which `isSelected` relies on.
 */
import type { Attribute } from '@/services/records'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { AttributeGroup } from './AttributeGroup'
import type { OnChoices } from './loadChoices'
import type { FieldOwner } from './descriptor'
import type { Choice, WidgetOptions } from './widgetOptions'

declare module '@/app/registry' {
  interface Services {
    attributeTypeSelectUtils: AttributeTypeSelectUtils
  }
}

/** Fields whose value is picked from a list. */
export class AttributeTypeSelectUtils extends Injectable('attributeTypes') {
  getOptions(field: Attribute): WidgetOptions {
    const type = this.attributeTypes.get(field.type)
    return {
      actionIcon: 'fa-external-link',
      actionTooltip: _('Open'),
      useItemsAsValue: false,
      ...(type?.getWidgetOptions?.(field) ?? type?.widgetOptions),
    }
  }

  getChoices(
    fields: AttributeGroup,
    field: Attribute,
    object: FieldOwner,
    callback: (choices: Choice[], hasFailed?: boolean) => void,
  ): void {
    const { useOptions, items } = this.getOptions(field)
    // With `useOptions`, a field without items still yields an empty list, so the callback gets no
    // choices and the set is not asked.
    const own = useOptions ? ((field.options?.items ?? []) as string[]) : items
    if (own) callback(own.map((item) => (typeof item === 'string' ? [item, item] : item)))
    else fields.getAttributeChoices(object, field, callback as OnChoices)
  }

  /** The held value as a list of choices. */
  format({ valueIsAlwayArray, multi }: WidgetOptions, value: unknown): Choice[] {
    if (isUnset(value)) return []
    const entry = Array.isArray(value) ? (value as unknown[]) : [value, String(value)]
    // Forms hold a single pick as it was picked, not yet in a list.
    const isList = (valueIsAlwayArray || multi) && (!entry.length || Array.isArray(entry[0]))
    // With `multi`, a held `[['a', 'A']]` passes as it is, while a single pick `['a', 'A']` starts
    // with a string and is wrapped.
    return (isList ? entry : [entry]) as Choice[]
  }

  isSelected(selected: readonly Choice[] | undefined, value: unknown): boolean {
    // Compared as text, so a held 7 matches '7'.
    return !!selected?.some(([held]) => String(held) === String(value))
  }
}

const isUnset = (value: unknown): boolean => value === undefined || value === null || value === ''
