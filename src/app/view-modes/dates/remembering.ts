/** Asks once for each key. */
export function remembering<Value>() {
  const known = new Map<string, Value>()
  return (key: string, find: () => Value): Value => {
    if (!known.has(key)) known.set(key, find())
    return known.get(key)!
  }
}
