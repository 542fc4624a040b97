/**
 * What a spreadsheet program would run when it opens a CSV file, with an apostrophe in front or without. Signed numbers
 * and phone numbers do no harm.
 */
const formula = /^'*(?:[=@\t\r]|[+-](?![\d .,]*$))/

/** The text with an apostrophe in front if it would be run. */
export const guarded = (text: string): string => (formula.test(text) ? `'${text}` : text)

export const unguarded = (cell: string): string =>
  cell.startsWith("'") && formula.test(cell) ? cell.slice(1) : cell
