import { quietly } from '@/app/common/records/write'
import { services } from '@/app/registry'
import type { ApiFailure } from '@/services/apiTypes'
import type { Card, FilterScope, GroupBySpec, Project } from '@/services/records'
import { isPassing } from '@/store'
import type { TitleSeed } from './NameGroupBy'
import { ownerSeedOf, type OwnerSeed } from './OrgsGroupBy'
import type { TeamSeed } from './TeamsGroupBy'

export type GroupSeeds = TitleSeed[] | Project[] | OwnerSeed[] | TeamSeed[] | null | undefined

/** For each thing that a view groups by, what its groups are made of. */
export type GroupByGroups = GroupSeeds[]

interface Search {
  query?: string | null
  scopes?: FilterScope[] | null
  /** What it found, in the order of the answer: that of the store differs from device to device. */
  cards?: readonly Card[]
}

/** The titles of the groups of a context, or the values of a field, among the cards that a query finds. */
export function requestGroupTitles(name: string, { query, scopes }: Search) {
  const { customSerializer, searchService } = services
  const filter_scopes = customSerializer.filterScopesToString(scopes)
  return searchService.list_group_by_groups.prepare({ group_by: name, filter: query, filter_scopes })
}

const distinct = <T extends { id: unknown }>(all: T[]): T[] => [
  ...new Map(all.map((one) => [one.id, one])).values(),
]

async function projectsOf({ cards }: Search): Promise<Project[]> {
  const loader = services.projectStore.loader()
  const ids = new Set(cards?.map(({ project_id }) => project_id))
  const outcomes = await Promise.allSettled([...ids].map(async (id) => loader.get(id)))
  return outcomes.flatMap((outcome) => (outcome.status === 'fulfilled' && outcome.value) || [])
}

async function seedsFor({ type, id }: GroupBySpec, search: Search): Promise<GroupSeeds> {
  switch (type) {
    case 'name': {
      const titles = await quietly<string[] | null>(requestGroupTitles(String(id), search).get)
      return titles?.length ? titles.map((title) => ({ title })) : null
    }
    case 'projects':
      return projectsOf(search)
    case 'orgs':
      return distinct((await projectsOf(search)).flatMap(({ owner }) => (owner ? ownerSeedOf(owner) : [])))
    case 'teams':
      return distinct((await projectsOf(search)).flatMap(({ team }) => team ?? []))
  }
}

/** Never fails: what cannot be had has no seeds, and its cards show ungrouped. Null says that it won't come later. */
export const fetchGroupSeeds = (specs: readonly GroupBySpec[], search: Search): Promise<GroupByGroups> =>
  Promise.all(
    specs.map((spec) =>
      seedsFor(spec, search).catch((failure: ApiFailure) => (isPassing(failure) ? undefined : null)),
    ),
  )
