// Clearly dark or clearly light: on a tone in between, neither white nor black text is crisp.

/** For columns, and for the few labels that should catch the eye. */
export const deep = {
  slate: '#475569',
  blue: '#1d5a9e',
  amber: '#9a4e0b',
  violet: '#5b3fa3',
  green: '#1c6b45',
  teal: '#11606b',
  red: '#b02a24',
}

export const pale = {
  slate: '#e2e8f0',
  blue: '#d7e8fc',
  amber: '#fdeab8',
  violet: '#e7defc',
  green: '#d3f2dd',
  teal: '#cdf0f0',
  red: '#fddcd8',
  pink: '#fbdcec',
  orange: '#fee0c5',
}
