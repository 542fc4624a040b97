/*
 * Lists the places whose workspaces can be browsed, and tells how to name, compare and query them.
 * A place is the user's own space, the shared workspaces, or an organisation with or without a
 * team, and org.type decides the branch taken.
 */
import { _ } from '@/app/common/translation'
import { ownSpace } from '@/app/org/orgSelectorMenu'
import { services } from '@/app/registry'
import type { ApiRequest } from '@/services/apiTypes'
import type { Place } from './choice'

const manager = 2

/**
 * Gives 'Acme / Design' for a team, the bare name without one, and '-' if the name is missing or
 * empty.
 */
export const nameOf = ({ org, team }: Place): string => (org.name || '-') + (team ? ` / ${team.name}` : '')

/** A person's own space has several ids. */
export const isSamePlace = (a: Place, b: Place): boolean =>
  a.org.type === b.org.type && (a.org.type !== 'org' || a.org.id === b.org.id) && a.team?.id === b.team?.id

export const sharedPlace = (): Place => ({
  org: { id: 'shared', name: _('Shared workspaces'), type: 'shared' },
})

/** The user's own space, then the organisations and teams in focus. */
export function buildTeamList(): Place[] {
  const { appContext, currentUser } = services
  const teams = appContext.teams.map(({ org, team }) => ({ org, team }))
  return currentUser.can_create_projects ? [{ org: ownSpace() }, ...teams] : teams
}

/**
 * The own space does, the shared one doesn't. For an organisation the stored permission goes
 * before the one in the place, and if both are missing it counts as 0, which refuses.
 */
export function takesNewWorkspaces({ org }: Place): boolean {
  if (org.type !== 'org') return org.type === 'user'
  return (services.orgStore.tryGet(org.id)?.permission ?? org.permission ?? 0) >= manager
}

/**
 * Only prepares the request; the caller sends it.
 */
export function listProjects({ org, team }: Place): ApiRequest<'GET'> {
  const { organizationsService, teamsService, userService } = services
  if (org.type === 'user') return userService.list_projects()
  if (org.type === 'shared') return userService.list_shared_projects()
  return team
    ? teamsService.list_projects.prepare({ org_id: org.id, team_id: team.id })
    : organizationsService.list_projects.prepare({ org_id: org.id })
}
