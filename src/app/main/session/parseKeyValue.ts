/** The value of a query key: true for a key without "=", a list when the key occurs more than once. */
export type KeyValue = string | true | undefined | (string | true | undefined)[]

function decode(text: string): string | undefined {
  try {
    return decodeURIComponent(text)
  } catch {
    return undefined
  }
}

/** Reads a query string, given without its "?". */
export function parseKeyValue(query: string): Partial<Record<string, KeyValue>> {
  // Without a prototype, "constructor" is a key like any other.
  const found = Object.create(null) as Record<string, KeyValue>
  for (const piece of query.split('&')) {
    const [, name = '', text] = /^([^=]*)(?:=(.*))?$/s.exec(piece.replaceAll('+', '%20')) ?? []
    const key = decode(name)
    if (!piece || key === undefined) continue
    const value = text === undefined ? true : decode(text)
    const held = found[key]
    if (!(key in found)) found[key] = value
    else if (Array.isArray(held)) held.push(value)
    else found[key] = [held, value]
  }
  return found
}
