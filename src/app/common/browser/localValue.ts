/** What local storage holds under a key, as JSON. Content that cannot be read counts as absent. */
export function readLocal<T>(key: string, absent: T): T {
  try {
    return (JSON.parse(localStorage.getItem(key) ?? 'null') as T | null) ?? absent
  } catch {
    return absent
  }
}

export const writeLocal = (key: string, value: unknown): void =>
  localStorage.setItem(key, JSON.stringify(value))
