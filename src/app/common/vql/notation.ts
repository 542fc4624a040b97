// Free of the application, as the local server reads queries too.

/** A field's name in a query. Braces of its own are left out, as they are when names are compared. */
export const escapeName = (name: string): string => `{${name.replace(/[{}]/g, '')}}`

export const unescapeName = (text: string): string => (text.startsWith('{') ? text.slice(1, -1) : text)

export const escapeText = (text: string): string => `"${text.replace(/["\\]/g, '\\$&')}"`

/** Matches what `escapeText` writes. */
export const textPattern = String.raw`"(?:[^"\\]|\\.)*"`

export const unescapeText = (literal: string): string => literal.slice(1, -1).replace(/\\(.)/g, '$1')

const compared = (name: string) => name.replace(/[\s{}]/g, '').toLowerCase()

export const nameMatch = (a: string, b: string): boolean => compared(a) === compared(b)
