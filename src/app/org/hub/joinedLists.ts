import { live } from '@/app/live'
import { services } from '@/app/registry'
import type { Project } from '@/services/records'
import type { StoredTeam } from '../teamStore'

interface JoinedLists {
  favoriteProjects: Project[]
  /** When grouped, only those outside of teams. */
  joinedProjects: Project[]
  /** The teams by which the joined workspaces can be grouped. */
  projectTeams: StoredTeam[]
  joinedTeams: { team: StoredTeam; projects: Project[] }[]
}

/** The user's workspaces in an organisation, each in one list. There are none while the focus is elsewhere. */
export function joinedLists(org: { id: number }, isGrouped: boolean): JoinedLists {
  const { organizations, pinnedCardStore } = live(services.appContext)
  const store = organizations.find(([{ id }]) => id === org.id)?.[1]
  const all = store ? live(store).query().toArray() : []
  const active = all.filter(({ is_template, is_archived }) => !is_template && !is_archived)
  const pins = live(pinnedCardStore).query().toArray()
  const favorites = new Set(pins.filter(({ parent_id }) => !parent_id).map(({ project_id }) => project_id))

  const joined = active.filter(({ id }) => !favorites.has(id))
  const groups = live(services.teamStore)
    .query()
    .toArray()
    .map((team) => ({ team, projects: joined.filter((project) => project.team?.id === team.id) }))
    .filter(({ projects }) => projects.length)
  const joinedTeams = isGrouped ? groups : []
  return {
    favoriteProjects: active.filter(({ id }) => favorites.has(id)),
    joinedProjects: joined.filter((project) => !joinedTeams.some(({ team }) => team.id === project.team?.id)),
    projectTeams: groups.map(({ team }) => team),
    joinedTeams,
  }
}
