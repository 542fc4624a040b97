/** The digits and marks of a number as people write it: with a typographic minus, fixed blanks or a currency. */
export const plainNumber = (text: string): string =>
  text
    .normalize('NFKC')
    .replace(/[−–]/g, '-')
    .replace(/^ *\p{Sc}? *| *\p{Sc}? *$/gu, '')
