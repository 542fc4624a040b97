/** What the storage refused to take, being full or denied. It serves until the page ends. */
const unstored = new Map<string, string>()

export const isStored = (key: string): boolean => !unstored.has(key)

/** What an action answers, or null: storage throws where it is full or denied. */
export function attempt<T>(action: () => T): T | null {
  try {
    return action()
  } catch {
    return null
  }
}

export const readLocalText = (key: string): string | null =>
  unstored.get(key) ?? attempt(() => localStorage.getItem(key))

export function writeLocalText(key: string, text: string): void {
  try {
    localStorage.setItem(key, text)
    unstored.delete(key)
  } catch {
    // The next start must not take the former value for the last one.
    removeLocal(key)
    unstored.set(key, text)
  }
}

const kindOf = (value: unknown) => Object.prototype.toString.call(value)

/** What local storage holds under a key, as JSON. What can't be read, or is of another kind than `absent`, is absent. */
export function readLocal<T>(key: string, absent: T): T {
  const value = attempt((): unknown => JSON.parse(readLocalText(key) ?? 'null'))
  return kindOf(value) === kindOf(absent) ? (value as T) : absent
}

export const writeLocal = (key: string, value: unknown): void => writeLocalText(key, JSON.stringify(value))

export function removeLocal(key: string): void {
  unstored.delete(key)
  attempt(() => localStorage.removeItem(key))
}

export function clearLocal(spared: readonly string[] = []): void {
  const kept = spared.map((key) => [key, readLocalText(key)] as const)
  unstored.clear()
  attempt(() => localStorage.clear())
  for (const [key, text] of kept) if (text !== null) writeLocalText(key, text)
}
