import { byName } from '@/app/common/byName'
import type { OnRefused } from '@/app/common/records/write'
import { inSentence } from '@/app/common/text/inSentence'
import { _ } from '@/app/common/translation'
import { touch, touchQuietly } from '@/app/live'
import { services } from '@/app/registry'
import type { Attribute } from '@/services/records'
import type { FieldOwner } from './descriptor'

/** A field, or its id or name. */
export type FieldRef = Attribute | number | string
export type FieldPosition = [container: string | null, index: number | null, order: number | null]

export type Done<Result = void> = (result: Result) => void
/** Runs in place of the standard alert. */
export type Failed = OnRefused

/** New fields have no id until somebody saves them. */
type NewAttribute = Omit<Attribute, 'id'> & { id?: Attribute['id'] }

export const keyOf = (field: FieldRef | NewAttribute): number | string =>
  typeof field === 'object' ? field.id || field.name : field

/** Ids compare loosely: keys come from addresses and forms as well. */
export const isNamed = ({ id, name }: { id?: number; name: string }, key: number | string): boolean =>
  (!!id && (id === key || String(id) === String(key))) || name === String(key)

/** Fields in order. Components follow them with `live(fields)`. */
export class AttributeList extends Array<Attribute> {
  /** The fields that `remove` took out. */
  deleted: Attribute[] = []

  constructor(fields: Iterable<Attribute> = []) {
    super()
    // Menu rows build and sort such lists to draw themselves: told of that, they would draw again without end.
    super.push(...fields)
  }

  /** What is mapped or filtered out of a field set is a plain list. */
  static override get [Symbol.species]() {
    return Array
  }

  toArray(): Attribute[] {
    return [...this]
  }

  indexOfAttr(field: FieldRef): number {
    const key = keyOf(field)
    return this.findIndex((held) => isNamed(held, key))
  }

  get(field: FieldRef): Attribute | null {
    return this[this.indexOfAttr(field)] ?? null
  }

  exists(field: FieldRef): boolean {
    return this.indexOfAttr(field) >= 0
  }

  /** By name, unless told otherwise. Changes the set itself. */
  override sort(compare: (a: Attribute, b: Attribute) => number = byName): this {
    super.sort(compare)
    touchQuietly(this)
    return this
  }

  override push(...fields: Attribute[]): number {
    const length = super.push(...fields)
    touch(this)
    return length
  }

  override splice(start: number, ...rest: [count?: number, ...fields: Attribute[]]): Attribute[] {
    const removed = super.splice(start, ...(rest as [number, ...Attribute[]]))
    touch(this)
    return removed
  }

  create(
    _object: FieldOwner | null,
    typeKey: string,
    container?: string | null,
    position?: number | null,
  ): Promise<Attribute | undefined> {
    const field = this._createAttributeObject(typeKey, container) as Attribute
    const inContainer = this.filter((held) => (held.container ?? null) === (container ?? null))
    field.position = position ?? inContainer.length
    this.splice(field.position, 0, field)
    this.renumber()
    return Promise.resolve(field)
  }

  _createAttributeObject(typeKey: string, container?: string | null): NewAttribute {
    const { type, title, options } = services.attributeTypes.resolveAlias(typeKey)
    const number = this.filter((held) => held.type === type.name).length + 1
    return {
      type: type.name,
      name: _('{type} n°{number}', { type: inSentence(title), number }),
      description: null,
      default_value: null,
      container: container ?? null,
      options,
      is_pii: false,
    }
  }

  /** Whether its name and options can be changed. Any field can be moved and removed. */
  canUpdate(_field: Attribute): boolean {
    return true
  }

  update(_field: Attribute): Promise<void> {
    return Promise.resolve()
  }

  getPosition(field: Attribute): FieldPosition {
    return [field.container ?? null, null, field.position ?? null]
  }

  move(field: Attribute, container: string | null, position: number): Promise<Attribute> {
    const index = this.indexOfAttr(field)
    const moved = index < 0 ? field : this.splice(index, 1)[0]
    if (index >= 0) this.splice(position, 0, moved)
    moved.container = container ?? null
    this.renumber()
    return Promise.resolve(moved)
  }

  remove(field: FieldRef): Promise<void> {
    const index = this.indexOfAttr(field)
    if (index >= 0) this.deleted.push(...this.splice(index, 1))
    return Promise.resolve()
  }

  /** Grids show the fields by their `position`. */
  private renumber(): void {
    this.forEach((field, index) => (field.position = index))
  }
}
