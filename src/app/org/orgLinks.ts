/*
 * Builds named routes to an organisation's pages, or to a team's page of the same name: the hub of
 * design in acme is `org.team.hub` with both slugs.
 */
import type { RouteLocationNamedRaw } from 'vue-router'

type Named = { slug?: string }

const toPage = (page: string, { slug }: Named, team?: Named | null): RouteLocationNamedRaw =>
  team
    ? { name: `org.team.${page}`, params: { slug, teamSlug: team.slug } }
    : { name: `org.${page}`, params: { slug } }

export const toHub = (org: Named, team?: Named | null) => toPage('hub', org, team)
export const toMembers = (org: Named, team?: Named | null) => toPage('members', org, team)
export const toProjects = (org: Named) => toPage('projects', org)
