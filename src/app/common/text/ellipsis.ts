/** A text cut to its first `max` characters. */
export function ellipsis(text: string | null | undefined, max: number): string {
  const characters = [...(text ?? '')]
  return characters.slice(0, max).join('') + (characters.length > max ? '...' : '')
}
