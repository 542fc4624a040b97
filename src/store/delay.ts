/** VueUse has this too, but would bring all that we use of it into the start. */
export const delay = (milliseconds: number): Promise<void> =>
  new Promise((resolve) => setTimeout(resolve, milliseconds))
