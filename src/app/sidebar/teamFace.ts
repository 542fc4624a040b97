import { live } from '@/app/live'
import { placeName } from '@/app/org/placeName'
import { services } from '@/app/registry'

/** Who works in one organisation need not be told which. */
export function teamLabel(org: { id: number; name: string }, team?: { name: string }): string {
  const { focus, org: focused } = live(services.appContext)
  if (focus === 'org' && focused?.id === org.id) return team?.name ?? org.name
  return placeName(org, team)
}

/** Without a team, that of an organisation. */
export const teamIcon = (team?: { icon: string | null }): string =>
  team ? team.icon || 'bi-people-fill' : 'bi-building'
