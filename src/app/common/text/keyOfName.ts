/** How servers write the name of a group, a role or a tag in a text. They take out its first blank and no other. */
export const keyOfName = (name: string): string => name.replace(' ', '').toLowerCase()
