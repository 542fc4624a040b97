import type { RouteLocationRaw } from 'vue-router'
import { live } from '@/app/live'
import { services } from '@/app/registry'

export const hubOf = ({ slug }: { slug: string }, team?: { slug: string }): RouteLocationRaw =>
  team
    ? { name: 'org.team.hub', params: { slug, teamSlug: team.slug } }
    : { name: 'org.hub', params: { slug } }

/** Who works in one organisation need not be told which. */
export function teamLabel(org: { id: number; name: string }, team?: { name: string }): string {
  const { focus, org: focused } = live(services.appContext)
  if (focus === 'org' && focused?.id === org.id) return team?.name ?? org.name
  return team ? `${org.name} / ${team.name}` : org.name
}
