import { services } from '@/app/registry'
import type { FilterScope, Project } from '@/services/records'
import type { StoredOrg } from '@/app/org/orgStore'

interface Origin {
  projects: Project[]
  /** None for the user's own workspaces, and for shared ones. */
  org: StoredOrg | null
  /** They are all that the organisation has available. */
  isWhole: boolean
}

/** All workspaces of the organisation in focus, or else all of the user's. */
export function scopeInFocus(): FilterScope {
  const { appContext, currentUser } = services
  return appContext.focus === 'org' ? ['org', appContext.org!.id] : ['user', currentUser.id!]
}

/** Without archived ones, which nobody is offered: an organisation can be chosen whole all the same. */
export const projectsOfOrg = ({ id }: { id: number }, available: readonly Project[]): Project[] =>
  available.filter(({ dashboard_group, is_archived }) => dashboard_group === id && !is_archived)

/** Chosen workspaces by where they come from: organisations by their ids, then the others as they come. */
export function byOrigin(chosen: readonly Project[], available: readonly Project[]): Origin[] {
  // The keys of an object stand in just that order.
  const groups: Record<string, Project[]> = {}
  for (const project of chosen) (groups[String(project.dashboard_group)] ??= []).push(project)
  return Object.entries(groups).map(([key, projects]) => {
    const org = /^\d+$/.test(key) ? services.orgStore.tryGet(Number(key)) : null
    const isChosen = ({ id }: Project) => projects.some((project) => project.id === id)
    return { projects, org, isWhole: !!org && projectsOfOrg(org, available).every(isChosen) }
  })
}

/** An organisation that is chosen whole stays whole when it gets another workspace. */
export function buildTeamsAndProjectFilterScopes(
  chosen: readonly Project[],
  available: readonly Project[],
): FilterScope[] {
  const scopes: FilterScope[] = []
  const listed: FilterScope = ['projects']
  for (const { projects, org, isWhole } of byOrigin(chosen, available)) {
    if (isWhole) scopes.push(['org', org!.id])
    else {
      if (listed.length === 1) scopes.push(listed)
      listed.push(...new Set(projects.map(({ id }) => id)))
    }
  }
  return scopes
}

export function getSelectedProjectsFromFilterScopes(
  scopes: readonly FilterScope[] | null | undefined,
  available: readonly Project[],
): Project[] {
  const { currentUser, orgStore, projectStore } = services
  function projectsOf(kind: string, id: number): readonly Project[] {
    if (kind === 'user') return id === currentUser.id ? available : []
    if (kind === 'org') return orgStore.exists(id) ? projectsOfOrg({ id }, available) : []
    const isOffered =
      kind === 'project' || (kind === 'projects' && available.some((project) => project.id === id))
    return isOffered && projectStore.exists(id) ? [projectStore.get(id)] : []
  }
  const found = (scopes ?? []).flatMap(([kind, ...ids]) => ids.flatMap((id) => projectsOf(kind, id)))
  return [...new Map(found.map((project) => [project.id, project])).values()]
}
