import { live } from '@/app/live'
import { services } from '@/app/registry'

/** Who works in one organisation need not be told which. */
export function teamLabel(org: { id: number; name: string }, team?: { name: string }): string {
  const { focus, org: focused } = live(services.appContext)
  if (focus === 'org' && focused?.id === org.id) return team?.name ?? org.name
  return team ? `${org.name} / ${team.name}` : org.name
}
