import { services } from '@/app/registry'

/** What card writes read of a module that builds on this one. */
interface Neighbours {
  boardContext: {
    areAllDescendantsIncluded(): boolean
    areArchivedIncluded(): boolean
  }
}

export const neighbours = services as unknown as Neighbours
