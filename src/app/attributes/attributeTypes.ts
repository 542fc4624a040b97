import type { FieldTypeName } from '@/services/records'
import type { AttributeTypeDescriptor } from './descriptor'
import * as fieldTypes from './types'

declare module '@/app/registry' {
  interface Services {
    attributeTypes: AttributeTypes
  }
}

/** The name that a descriptor is typed with; none if it could be any, which would hide that another is missing. */
type NameOf<Type> = Type extends { name: infer Name } ? (FieldTypeName extends Name ? never : Name) : never

const types = new Map<NameOf<(typeof fieldTypes)[keyof typeof fieldTypes]>, AttributeTypeDescriptor>(
  Object.values(fieldTypes).map((type) => [type.name, type]),
)

const compareTitles = (a: string, b: string): number => Number(a > b) - Number(a < b)

/** Answers how to treat the fields of each type. Screens ask here and never test for a type themselves. */
export class AttributeTypes {
  /** Nothing for a type that this version doesn't know. */
  get(name: string, resolveAlias = true): AttributeTypeDescriptor | null {
    // A type error here names a type that has no descriptor.
    const type = types.get(name as FieldTypeName)
    if (resolveAlias && type?.alias) return this.get(type.alias)
    return type ?? null
  }

  /** By title. Of equal titles, the type that is still offered comes first. */
  getAll(): AttributeTypeDescriptor[] {
    const titled = [...types.values()].map((type) => ({ type, title: type.title.toUpperCase() }))
    titled.sort(
      (a, b) => compareTitles(a.title, b.title) || Number(!!a.type.hidden) - Number(!!b.type.hidden),
    )
    return titled.map(({ type }) => type)
  }

  forEach(
    visit: (type: AttributeTypeDescriptor, index: number, all: AttributeTypeDescriptor[]) => void,
  ): void {
    this.getAll().forEach(visit)
  }

  filterSupporting(member: keyof AttributeTypeDescriptor): AttributeTypeDescriptor[] {
    return this.getAll().filter((type) => type[member])
  }

  /** What a new field is made of that the user wants under this name. */
  resolveAlias(name: string): {
    type: AttributeTypeDescriptor
    title: string
    options: Record<string, unknown>
  } {
    const named = this.get(name, false)
    const type = this.get(name)
    if (!named || !type) throw new Error(`There is no field type "${name}"`)
    return { type, title: named.title, options: { ...(named.alias && named.aliasOptions) } }
  }
}
