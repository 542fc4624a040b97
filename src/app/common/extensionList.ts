import { services, type Services } from '@/app/registry'

type Merge<T> = (data: T, services: Services) => T

/** A list (or record) that modules add to at start, instead of being fixed in one place. */
export class ExtensionList<T extends object> {
  private readonly merges: Merge<T>[] = []

  constructor(private readonly factory: () => T) {}

  /** Built afresh at every call: entries may depend on the clock, the language or the user. */
  get(): T {
    return this.merges.reduce((data, merge) => merge(data, services), this.factory())
  }

  merge(func: Merge<T>): this {
    this.merges.push(func)
    return this
  }

  push<Item>(this: ExtensionList<Item[]>, func: (services: Services) => Item[]): ExtensionList<Item[]> {
    this.merge((list, services) => {
      list.push(...func(services))
      return list
    })
    return this
  }

  extend(func: (services: Services) => Partial<T>): this {
    return this.merge((data, services) => Object.assign(data, func(services)))
  }
}
