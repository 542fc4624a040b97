export const nameOf = (user: { display_name?: string; username?: string }): string =>
  user.display_name || user.username || ''
