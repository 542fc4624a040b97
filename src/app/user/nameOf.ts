/**
 * Gives the name to show for a user, falling back to the username, and sorts by it.
 */
type Named = { display_name?: string; username?: string }

export const nameOf = (user: Named): string => user.display_name || user.username || ''

export const byShownName = (a: Named, b: Named): number => nameOf(a).localeCompare(nameOf(b))
