import type { Attribute } from '@/services/records'
import type { AttributeGroup } from './AttributeGroup'
import { cmp } from './values'

export const byPosition = (a: Attribute, b: Attribute): number => cmp(a.position, b.position)

/**
 * The fields of a container as screens show them; without a container, all. The fields of all cards of a workspace
 * come first, then those of the card type, except where one was given a place among the others.
 */
export function sortAttributes(fields: AttributeGroup, container?: string | null): Attribute[] {
  const placed = new Map<number, { field: Attribute; order: number }[]>()
  const first: Attribute[] = []
  const last: Attribute[] = []
  for (const field of fields) {
    const [home, index, order] = fields.getPosition(field)
    if (container !== undefined && home !== '*' && (home || '') !== (container || '')) continue
    if (field.model_is_base) first.push(field)
    else if (index === null) last.push(field)
    else placed.set(index, [...(placed.get(index) ?? []), { field, order: order ?? 0 }])
  }

  const sorted = first.sort(byPosition)
  let inserted = 0
  for (const [index, group] of [...placed].sort(([a], [b]) => a - b)) {
    group.sort((a, b) => b.order - a.order)
    sorted.splice(index + inserted, 0, ...group.map(({ field }) => field))
    inserted += group.length
  }
  return [...sorted, ...last.sort(byPosition)]
}

export function sortAttributesAcrossContainers(fields: AttributeGroup): Attribute[] {
  const containers = new Set(fields.map(({ container }) => container || null))
  return [...containers].sort().flatMap((container) => sortAttributes(fields, container))
}
