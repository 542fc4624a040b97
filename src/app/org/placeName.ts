type Named = { name: string }

/** How an organisation, or a team in it, is called among those of others. */
export const placeName = (org: Named, team?: Named | null): string =>
  team ? `${org.name} / ${team.name}` : org.name
