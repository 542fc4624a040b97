import type { ServiceName } from '@/app/registry'

/** What a part adds to its service: its public methods, without its collaborators. */
export type Operations<Part> = Omit<Part, ServiceName>

type AllOperations<Parts> = Parts extends [infer First, ...infer Others]
  ? Operations<First> & AllOperations<Others>
  : unknown

/** One service with the methods of all its parts. These reach each other only through the service, by its name. */
export function sideBySide<Parts extends object[]>(...parts: Parts): AllOperations<Parts> {
  const service: Record<string, unknown> = {}
  for (const part of parts) {
    const members = Object.getOwnPropertyDescriptors(Object.getPrototypeOf(part) as object)
    for (const [name, { value }] of Object.entries(members)) {
      if (name === 'constructor' || typeof value !== 'function') continue
      if (name in service) throw new Error(`Two parts of a service have a method named "${name}"`)
      service[name] = (value as () => unknown).bind(part)
    }
  }
  return service as AllOperations<Parts>
}
