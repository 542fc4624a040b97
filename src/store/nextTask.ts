/** Lets the page draw and hear the user between two long steps. */
export const nextTask = (): Promise<void> => new Promise((resolve) => setTimeout(resolve))
