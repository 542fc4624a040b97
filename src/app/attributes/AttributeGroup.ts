import { watch } from 'vue'
import { live, touch } from '@/app/live'
import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Attribute, FieldValue } from '@/services/records'
import type { Off } from '@/store'
import { AttributeList, isNamed, keyOf, type Done, type Failed, type FieldRef } from './AttributeList'
import type { AttributeTypeDescriptor, FieldOwner } from './descriptor'
import type { OnChoices } from './loadChoices'

export type { FieldPosition, FieldRef } from './AttributeList'

type Listener = (object: FieldOwner) => void

const hasSameItems = (a: unknown, b: unknown): boolean =>
  Array.isArray(a) && Array.isArray(b) && a.length === b.length && a.every((item, index) => item === b[index])

const typeOf = (field: { type: string }): Partial<AttributeTypeDescriptor> =>
  services.attributeTypes.get(field.type) ?? {}

/**
 * Fields that are shown or edited together, and their values on any object. Here changes stay in memory; derived
 * classes send them elsewhere. Components follow the values with `live(object)`.
 */
export class AttributeGroup extends AttributeList {
  listeners: Listener[] = []
  /** Its values end up on cards, so menus offer only the fields that the user's role may edit. */
  readonly needsEditRight: boolean = false

  /** Calls the listener with each object whose values changed. */
  listen(listener: Listener): Off {
    this.listeners.push(listener)
    return () => {
      const index = this.listeners.indexOf(listener)
      if (index >= 0) this.listeners.splice(index, 1)
    }
  }

  /** As `listen`, but in the screen's next update, until the screen ends. */
  listenForScreen(screen: Screen, listener: Listener): Off {
    let isOver = false
    const deaf = this.listen((object) => screen.nextUpdate(() => isOver || listener(object)))
    const forget = screen.whenEnded(deaf)
    return () => {
      isOver = true
      deaf()
      forget()
    }
  }

  _emit(object: FieldOwner): void {
    touch(object)
    for (const listener of [...this.listeners]) listener(object)
  }

  /** Brings the values of an object up to date, before one of them is replaced. */
  refresh(_object: FieldOwner): Promise<unknown> {
    return Promise.resolve()
  }

  /** The values that the server offers for a field. */
  getAttributeChoices(_object: FieldOwner, _field: Attribute, done: OnChoices): void {
    done([])
  }

  /** The object's entries for the fields of the set, in the order of the set. */
  getObjAttributes(object: FieldOwner, withAttribute?: false): FieldValue[]
  getObjAttributes(object: FieldOwner, withAttribute: true): [FieldValue, Attribute][]
  getObjAttributes(object: FieldOwner, withAttribute = false) {
    const pairs = this.toArray().flatMap((field): [FieldValue, Attribute][] => {
      const entry = this.getObjAttribute(object, field)
      return entry ? [[entry, field]] : []
    })
    return withAttribute ? pairs : pairs.map(([entry]) => entry)
  }

  getObjAttribute({ attributes }: FieldOwner, field: FieldRef): FieldValue | undefined {
    const key = keyOf(field)
    return attributes?.find((entry) => isNamed(entry, key) && this.exists(entry.id || entry.name))
  }

  getOrCreateObjAttribute(object: FieldOwner, field: Attribute): FieldValue {
    const held = this.getObjAttribute(object, field)
    if (held) return held
    const { type, id, name } = field
    const entry = { type, id, name } as FieldValue
    object.attributes ??= []
    object.attributes.push(entry)
    return entry
  }

  setObjAttribute(object: FieldOwner, field: Attribute, value: unknown, done?: Done, _failed?: Failed): void {
    const entry = this.getOrCreateObjAttribute(object, field)
    const { formatLocalValue } = typeOf(field)
    entry.value = formatLocalValue ? formatLocalValue(value, entry.value) : value
    this.finish(object, done)
  }

  appendObjAttribute(
    object: FieldOwner,
    field: Attribute,
    item: unknown,
    done?: Done<FieldValue>,
    _failed?: Failed,
  ): void {
    const entry = this.getOrCreateObjAttribute(object, field)
    const { formatLocalValue, appendValue } = typeOf(field)
    const added = formatLocalValue ? formatLocalValue(item, entry.value) : item
    const items = [...((entry.value || []) as unknown[])]
    if (appendValue) appendValue(items, added)
    else items.push(added)
    entry.value = items
    this._emit(object)
    done?.(entry)
  }

  appendFilesObjAttribute(
    object: FieldOwner,
    field: Attribute,
    files: readonly unknown[],
    done?: Done<FieldValue>,
    _progress?: Done<number>,
    _failed?: Failed,
  ): void {
    for (const file of files) this.appendObjAttribute(object, field, file)
    this._emit(object)
    done?.(this.getOrCreateObjAttribute(object, field))
  }

  popObjAttribute(object: FieldOwner, field: Attribute, item: unknown, done?: Done, _failed?: Failed): void {
    const entry = this.getOrCreateObjAttribute(object, field)
    if (entry.value) {
      const items = [...(entry.value as unknown[])]
      const { popValue } = typeOf(field)
      if (popValue) popValue(items, item)
      else if (items.includes(item)) items.splice(items.indexOf(item), 1)
      entry.value = items
    }
    this.finish(object, done)
  }

  clearObjAttribute(object: FieldOwner, field: FieldRef, done?: Done, _failed?: Failed): void {
    if (!object.attributes) return done?.()
    const key = keyOf(field)
    object.attributes = object.attributes.filter(({ id, name }) => id !== key && name !== key)
    this.finish(object, done)
  }

  /** Some values come from the server, after the one that is held. */
  getObjAttributeValue(object: FieldOwner, field: Attribute, done?: Done<unknown>): unknown {
    const entry = this.getObjAttribute(object, field)
    if (!entry) {
      if (typeOf(field).statelessAsync) this.fetchAsyncValue(object, field, done)
      else done?.(undefined)
      return undefined
    }
    if (field.is_async) this.fetchAsyncValue(object, field, done)
    if (!field.is_async || entry.value !== undefined) done?.(entry.value)
    return entry.value
  }

  /** Tells the value now, and after every change while the screen lives. */
  watchObjAttributeValue(
    screen: Screen,
    object: FieldOwner,
    field: Attribute,
    listener: (value: unknown) => void,
  ): Off {
    const { arrayValue } = typeOf(field)
    const held = () => {
      const value = this.getObjAttribute(live(object), field)?.value ?? null
      return arrayValue && Array.isArray(value) ? [...(value as unknown[])] : value
    }
    const tell = (value: unknown, before: unknown) => {
      if (!arrayValue || !hasSameItems(value, before)) this.getObjAttributeValue(object, field, listener)
    }
    const stop = watch(held, tell, { immediate: true })
    const forget = screen.whenEnded(stop)
    return () => {
      stop()
      forget()
    }
  }

  fetchAsyncValue(_object: FieldOwner, _field: Attribute, done?: Done<unknown>): void {
    done?.(null)
  }

  /** Sets whose fields can be edited from a representation open the editor beside `element`. */
  openEditor?(object: FieldOwner, field: Attribute, element: HTMLElement, screen: Screen): void

  // For the server

  formatValueToServer(field: Attribute, value: unknown): unknown {
    const { formatValueToServer, arrayValue } = typeOf(field)
    if (formatValueToServer) return formatValueToServer(value, field)
    if (!arrayValue) return this.formatValueItemToServer(field, value)
    return ((value ?? []) as unknown[]).map((item) => this.formatValueItemToServer(field, item))
  }

  formatValueItemToServer(field: Attribute, item: unknown): unknown {
    const { formatValueItemToServer } = typeOf(field)
    return formatValueItemToServer ? formatValueItemToServer(item, field) : item
  }

  /** All values by field id, or by name where fields have none. */
  formatObjToServer(object: FieldOwner): Record<string, unknown> {
    const pairs = this.getObjAttributes(object, true)
    return Object.fromEntries(
      pairs.map(([{ value }, field]) => [keyOf(field), this.formatValueToServer(field, value)]),
    )
  }

  /** Files travel apart from the other values. */
  extractFilesFromServerData(
    data: Record<string, unknown>,
  ): [data: Record<string, unknown>, files: Record<string, unknown>] {
    const isFile = ([key]: [string, unknown]) => !!typeOf(this.get(key)!).isFile
    const entries = Object.entries(data)
    return [
      Object.fromEntries(entries.filter((entry) => !isFile(entry))),
      Object.fromEntries(entries.filter(isFile)),
    ]
  }

  /** Orders objects by a field. Those without a value come last, or first when reversed. */
  makeComparisonFunc(field: Attribute, reverse = false): (a: FieldOwner, b: FieldOwner) => number {
    const { noAttributeValue, compare } = typeOf(field)
    const direction = reverse ? -1 : 1
    return (a, b) => {
      const [entryOfA, entryOfB] = [a, b].map((object) => this.getObjAttribute(object, field))
      if (!noAttributeValue && !(entryOfA && entryOfB))
        return direction * (Number(!entryOfA) - Number(!entryOfB))
      return direction * (compare?.(a, entryOfA, b, entryOfB, field) ?? 0)
    }
  }

  private finish(object: FieldOwner, done?: Done): void {
    this._emit(object)
    done?.()
  }
}
