import type { FilterScope } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    customSerializer: typeof customSerializer
  }
}

export const customSerializer = {
  /** "projects:12,14 user:3", as searches send it. What is text already, or nothing, stays as it is. */
  filterScopesToString(scopes: FilterScope[] | string | null | undefined): string | null | undefined {
    if (!Array.isArray(scopes)) return scopes
    return scopes.map(([kind, ...ids]) => `${kind}:${ids.join(',')}`).join(' ') || null
  },
}
