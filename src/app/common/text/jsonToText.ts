/** A text as it is, anything else as JSON. */
export const jsonToText = (value: unknown): string =>
  typeof value === 'string' ? value : (JSON.stringify(value) ?? '')
