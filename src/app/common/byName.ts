/** The order of things by their names, as the device's language has it. */
export const byName = (a: { name: string }, b: { name: string }): number => a.name.localeCompare(b.name)
