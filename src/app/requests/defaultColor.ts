/** The colour of a form that was given none. */
export const defaultColor = '#508fc7'
